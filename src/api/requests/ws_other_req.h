#pragma once

#include "api/requests/session_req.h"

class ContactUpdateVo;
class QImage;

// Requests to the message server about people's cards and pictures, and the plain question that every list
// has for what is new.
class WSOtherReq : public SessionReq<WSOtherReq, kWServerContext> {
 public:
  // A command that says everything.
  void ask(quint16 cmd);
  // What has changed since the time that the server gave with the newest entry; 0 asks for all.
  void select(quint16 cmd, quint32 since);

  // 0: the user's own card.
  void getContactInfoWithPersonId(quint32 personId, const Succ& succ = {}, const Fail& fail = {});
  void updateContactInfo(const ContactUpdateVo& card, const Succ& succ, const Fail& fail);
  void updateAvatar(const QImage& picture, const QString& type, const Succ& succ, const Fail& fail);

  // The picture above a person's feed.
  void setDongtaiBackgroundFileId(quint32 fileId, quint32 transid, quint32 filesize);
  void getDongtaiBackgroundContactId(quint32 contactId, quint32 transid);
};
