#pragma once

#include "store/service_msg.h"

// An article with a cover picture.
class ServiceSingleImgMsg : public ServiceMsg {
  ENTITY(ServiceSingleImgMsg, ServiceMsg);
  ATTRIBUTE(QString, imageUrl, ImageUrl);
  ATTRIBUTE(QString, detailUrl, DetailUrl);
};
