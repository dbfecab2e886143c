#pragma once

#include "store/items/service_msg.h"

// An article with a cover picture.
class ServiceSingleImgMsg : public ServiceMsg {
  ENTITY(ServiceSingleImgMsg, ServiceMsg);
  ATTRIBUTE(QString, imageUrl, ImageUrl);
  ATTRIBUTE(QString, detailUrl, DetailUrl);
};
