#include "api/requests/ws_other_req.h"

#include "directory/records/people/contact_select_single_vo.h"
#include "directory/records/people/contact_update_vo.h"
#include "protocol/codec/records/bare_header.h"
#include "protocol/codec/records/message_ack.h"
#include "store/feed/records/get_dongtai_background.h"
#include "store/feed/records/set_dongtai_background.h"
#include "transfer/records/avatar_update_vo.h"

#include <QBuffer>
#include <QImage>

void WSOtherReq::ask(quint16 cmd) { send(cmd, BareHeader()); }

void WSOtherReq::select(quint16 cmd, quint32 since) {
  MessageAck record;
  record.mAck = since;
  send(cmd, record);
}

void WSOtherReq::getContactInfoWithPersonId(quint32 personId, const Succ& succ, const Fail& fail) {
  ContactSelectSingleVo record;
  record.mid = personId;
  send(82, record, succ, fail);
}

void WSOtherReq::updateContactInfo(const ContactUpdateVo& card, const Succ& succ, const Fail& fail) {
  send(11, card, succ, fail);
}

void WSOtherReq::updateAvatar(const QImage& picture, const QString& type, const Succ& succ,
                              const Fail& fail) {
  AvatarUpdateVo record;
  QBuffer file(&record.data);
  file.open(QIODevice::WriteOnly);
  if (type == "png") picture.save(&file, "PNG");
  if (type == "jpg" || type == "jpeg") picture.save(&file, "JPG", 100);
  file.close();
  send(39, record, succ, fail);
}

void WSOtherReq::setDongtaiBackgroundFileId(quint32 fileId, quint32 transid, quint32 filesize) {
  SetDongtaiBackground record;
  record.transid = transid;
  record.fileid = fileId;
  record.filesize = filesize;
  send(227, record);
}

void WSOtherReq::getDongtaiBackgroundContactId(quint32 contactId, quint32 transid) {
  GetDongtaiBackground record;
  record.transid = transid;
  record.contactid = contactId;
  send(229, record);
}
