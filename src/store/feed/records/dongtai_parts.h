#pragma once

#include "protocol/codec/fields.h"

// What posts are made of, sent and received.

// Where a post was written. Longitude and latitude are decimal texts.
struct PositionPacket {
  quint32 longitude_len = 0;
  QString longitude;
  quint32 latitude_len = 0;
  QString latitude;
  quint32 locationLen = 0;
  QString location;

  void fields(auto& f) {
    f(longitude_len, counted(longitude, longitude_len), latitude_len, counted(latitude, latitude_len),
      locationLen, counted(location, locationLen));
  }
};

// The departments that may see a post.
struct RecvDepPacket {
  quint32 recv_dep_count = 0;
  QList<quint32> recv_dep_ids;

  void fields(auto& f) { f(recv_dep_count, counted(recv_dep_ids, recv_dep_count)); }
};

// One uploaded picture: its size in bytes and in pixels.
struct ImagePacket {
  quint32 imageId = 0;
  quint32 imageDataLen = 0;
  quint32 height = 0;
  quint32 width = 0;

  void fields(auto& f) { f(imageId, imageDataLen, height, width); }
};
