#pragma once

#include "platform/objects/stored_object.h"

// What the organisation allows the user to do. There is one row.
class MobilePrivilege : public StoredObject {
  ENTITY(MobilePrivilege, StoredObject);
  ATTRIBUTE(bool, audio, Audio);
  ATTRIBUTE(bool, video, Video);
  ATTRIBUTE(bool, whiteBoard, WhiteBoard);
  ATTRIBUTE(bool, createMultyChat, CreateMultyChat);
  ATTRIBUTE(bool, createPublicGroup, CreatePublicGroup);
  ATTRIBUTE(bool, managePublicGroup, ManagePublicGroup);
  ATTRIBUTE(bool, createVote, CreateVote);
  ATTRIBUTE(bool, sendBroadcast, SendBroadcast);
  ATTRIBUTE(bool, manageAffiche, ManageAffiche);
  ATTRIBUTE(bool, publishCircleNews, PublishCircleNews);
  ATTRIBUTE(bool, deleteCircleNews, DeleteCircleNews);
  ATTRIBUTE(bool, circleEnable, CircleEnable);
  ATTRIBUTE(bool, mobileLogin, MobileLogin);
  ATTRIBUTE(double, updateTime, UpdateTime);
};
