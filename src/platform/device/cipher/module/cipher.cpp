#include "platform/device/cipher/cipher_module.h"
#include "platform/device/modules.h"

#include <memory>

extern "C" {
#include <libavutil/des.h>
#include <libavutil/mem.h>
}

namespace {

uint8_t* bytesOf(QByteArray& data) { return reinterpret_cast<uint8_t*>(data.data()); }
const uint8_t* bytesOf(const QByteArray& data) { return reinterpret_cast<const uint8_t*>(data.constData()); }

struct Cipher : CipherModule {
  QByteArray tripleDes(const QByteArray& blocks, const QByteArray& key, QByteArray initial,
                       bool decrypts) override {
    const std::unique_ptr<AVDES, decltype(&av_free)> cipher(av_des_alloc(), av_free);
    if (!cipher || av_des_init(cipher.get(), bytesOf(key), int(key.size()) * 8, decrypts) < 0) return {};
    QByteArray result(blocks.size(), Qt::Uninitialized);
    av_des_crypt(cipher.get(), bytesOf(result), bytesOf(blocks), int(blocks.size() / 8), bytesOf(initial),
                 decrypts);
    return result;
  }
};

}  // namespace

YARROWEN_MODULE(CipherModule, Cipher)
