#pragma once

#include "platform/objects/stored_object.h"

// The account's settings and how far each synchronisation has come. There is one row.
class SystemSetting : public StoredObject {
  ENTITY(SystemSetting, StoredObject);
  ATTRIBUTE(qint64, lastRecvSid, LastRecvSid);
  ATTRIBUTE(qint64, orgLastUpdateTime, OrgLastUpdateTime);
  ATTRIBUTE(bool, isDirectoryPartial, IsDirectoryPartial);  // until all of it has come and is stored
  ATTRIBUTE(bool, hasPartnerDirectories,
            HasPartnerDirectories);  // those of the other organisations have come
  ATTRIBUTE(qint16, backgroundStart, BackgroundStart);
  ATTRIBUTE(qint16, backgroundEnd, BackgroundEnd);
  ATTRIBUTE(qint16, nodisturbNightStart, NodisturbNightStart);
  ATTRIBUTE(qint16, nodisturbNightEnd, NodisturbNightEnd);
  ATTRIBUTE(qint16, serverIsBackground, ServerIsBackground);
  ATTRIBUTE(qint16, serverIsPushBackground, ServerIsPushBackground);
  ATTRIBUTE(qint16, serverIsPushPc, ServerIsPushPc);
  ATTRIBUTE(bool, isPushShowDetail, IsPushShowDetail);
  ATTRIBUTE(bool, kAllowTempChat, KAllowTempChat);
  ATTRIBUTE(bool, kNodisturbNight, KNodisturbNight);
  ATTRIBUTE(bool, messageSync, MessageSync);
  ATTRIBUTE(double, readStateSyncTime, ReadStateSyncTime);
  ATTRIBUTE(double, contactPrivTime, ContactPrivTime);
  ATTRIBUTE(double, contactConfTime, ContactConfTime);
  ATTRIBUTE(double, orgConfTime, OrgConfTime);
  ATTRIBUTE(double, serverOrganizationTime, ServerOrganizationTime);
  ATTRIBUTE(double, friendListTime, FriendListTime, -1);  // see list_times.h; -1: not known yet
  ATTRIBUTE(double, contactGroupListTime, ContactGroupListTime, -1);
  ATTRIBUTE(double, publicGroupListTime, PublicGroupListTime, -1);
  ATTRIBUTE(double, mutingListTime, MutingListTime, -1);
  ATTRIBUTE(objects::Time1970, messageListTime, MessageListTime);
  ATTRIBUTE(objects::Time1970, dongTaiListTime, DongTaiListTime);
  ATTRIBUTE(objects::Time1970, afficheLastSyncTime, AfficheLastSyncTime);
  ATTRIBUTE(objects::Time1970, afficheLastReceiptTime, AfficheLastReceiptTime);
  ATTRIBUTE(objects::Time1970, afficheLastRemindTime, AfficheLastRemindTime);
  ATTRIBUTE(objects::Time1970, afficheLastReadstateTime, AfficheLastReadstateTime);
};
