#include "protocol/codec/parser.h"

bool Parser::parseWithData(QByteArrayView data) {
  ByteReader reader(data);
  return parse(reader);
}
