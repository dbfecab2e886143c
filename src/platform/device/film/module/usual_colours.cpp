#include "platform/device/film/module/usual_colours.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>

namespace {

// Light is told in parts of that of a white page, which such a film shows at 203 of the display's candelas.
constexpr double kWhitePage = 203, kHybridPeak = 1000, kQuantiserPeak = 10000;
constexpr double kHybridGamma = 1.2, kUsualGamma = 2.4;
constexpr float kKnee = 0.8F;  // what is brighter is pressed between this and white

double hybridLight(double signal) {
  constexpr double kA = 0.17883277, kB = 0.28466892, kC = 0.55991073;
  return signal <= 0.5 ? signal * signal / 3 : (std::exp((signal - kC) / kA) + kB) / 12;
}

double quantisedLight(double signal) {
  constexpr double kM1 = 0.1593017578125, kM2 = 78.84375, kC1 = 0.8359375, kC2 = 18.8515625, kC3 = 18.6875;
  const double root = std::pow(signal, 1 / kM2);
  return std::pow(std::max(root - kC1, 0.0) / (kC2 - kC3 * root), 1 / kM1) * kQuantiserPeak / kWhitePage;
}

std::array<float, 256> lightOfSignals(double (*light)(double)) {
  std::array<float, 256> lights{};
  for (size_t i = 0; i < lights.size(); ++i) lights[i] = float(light(double(i) / 255));
  return lights;
}

// The hybrid curve tells the light of the scene; a display makes its bright parts brighter still.
float displayGain(float brightness) {
  constexpr int kSteps = 4096;
  static const auto gains = [] {
    std::array<float, kSteps> made{};
    for (int i = 0; i < kSteps; ++i)
      made[size_t(i)] = float(std::pow((i + 0.5) / kSteps, kHybridGamma - 1) * kHybridPeak / kWhitePage);
    return made;
  }();
  return gains[size_t(std::clamp(int(brightness * kSteps), 0, kSteps - 1))];
}

int usualSignal(float light) {
  constexpr int kLights = 1 << 16;  // dark ones lie close together
  static const auto signals = [] {
    std::array<uchar, kLights> made{};
    for (int i = 0; i < kLights; ++i)
      made[size_t(i)] = uchar(std::lround(255 * std::pow(double(i) / (kLights - 1), 1 / kUsualGamma)));
    return made;
  }();
  return signals[size_t(std::clamp(light, 0.0F, 1.0F) * (kLights - 1) + 0.5F)];
}

}  // namespace

bool isForBrightScreens(AVColorTransferCharacteristic curve) {
  return curve == AVCOL_TRC_ARIB_STD_B67 || curve == AVCOL_TRC_SMPTE2084;
}

void giveUsualColours(QImage& picture, AVColorTransferCharacteristic curve) {
  const bool isHybrid = curve == AVCOL_TRC_ARIB_STD_B67;
  static const auto hybrid = lightOfSignals(hybridLight), quantised = lightOfSignals(quantisedLight);
  const auto& lights = isHybrid ? hybrid : quantised;
  for (int y = 0; y < picture.height(); ++y) {
    auto* const line = reinterpret_cast<QRgb*>(picture.scanLine(y));
    for (QRgb& pixel : std::span(line, size_t(picture.width()))) {
      const float r = lights[size_t(qRed(pixel))], g = lights[size_t(qGreen(pixel))],
                  b = lights[size_t(qBlue(pixel))];
      float gain = isHybrid ? displayGain(0.2627F * r + 0.678F * g + 0.0593F * b) : 1;
      // From the wide primaries to the usual ones.
      const float red = 1.6605F * r - 0.5876F * g - 0.0728F * b;
      const float green = -0.1246F * r + 1.1329F * g - 0.0083F * b;
      const float blue = -0.0182F * r - 0.1006F * g + 1.1187F * b;
      const float most = gain * std::max({red, green, blue});
      if (most > kKnee) gain *= (1 - (1 - kKnee) * (1 - kKnee) / (most + 1 - 2 * kKnee)) / most;
      pixel = qRgb(usualSignal(gain * red), usualSignal(gain * green), usualSignal(gain * blue));
    }
  }
}
