#pragma once

#include <pulse/pulseaudio.h>
#include <memory>
#include <QAudioDevice>
#include <QByteArray>
#include <QMediaDevices>

struct ChosenDeviceNames {
  QByteArray loudspeaker, microphone;
};

// As the sound server knows them; empty without a server, or with one that hangs.
inline ChosenDeviceNames askForChosenDevices() {
  constexpr pa_usec_t kPatience = PA_USEC_PER_SEC;  // the window waits meanwhile
  const std::unique_ptr<pa_mainloop, decltype(&pa_mainloop_free)> loop(pa_mainloop_new(), pa_mainloop_free);
  const std::unique_ptr<pa_context, decltype(&pa_context_unref)> context(
      pa_context_new(pa_mainloop_get_api(loop.get()), "YarrowenW"), pa_context_unref);
  const auto state = [&] { return pa_context_get_state(context.get()); };
  pa_context_connect(context.get(), nullptr, PA_CONTEXT_NOAUTOSPAWN, nullptr);
  const auto giveUp = [](pa_mainloop_api*, pa_time_event*, const timeval*, void* context) {
    pa_context_disconnect(static_cast<pa_context*>(context));
  };
  pa_context_rttime_new(context.get(), pa_rtclock_now() + kPatience, giveUp, context.get());
  while (PA_CONTEXT_IS_GOOD(state()) && state() != PA_CONTEXT_READY)
    pa_mainloop_iterate(loop.get(), true, nullptr);

  ChosenDeviceNames names;
  const auto note = [](pa_context*, const pa_server_info* server, void* names) {
    if (server) {
      *static_cast<ChosenDeviceNames*>(names) = {server->default_sink_name, server->default_source_name};
    }
  };
  pa_operation* const question = pa_context_get_server_info(context.get(), note, &names);
  if (!question) return names;
  while (pa_operation_get_state(question) == PA_OPERATION_RUNNING)
    pa_mainloop_iterate(loop.get(), true, nullptr);
  pa_operation_unref(question);
  pa_context_disconnect(context.get());
  return names;
}

// The loudspeaker or microphone that the user has chosen on the desktop by now; null when there is none.
// Qt 6.4 lists them all, but doesn't hear of another choice, and waits for ever for a device that has gone.
inline QAudioDevice chosenDevice(QAudioDevice::Mode mode) {
  const bool isInput = mode == QAudioDevice::Input;
  const ChosenDeviceNames chosen = askForChosenDevices();
  const QByteArray& name = isInput ? chosen.microphone : chosen.loudspeaker;
  if (name.isEmpty()) return {};  // Qt would wait for the server
  for (const auto& device : isInput ? QMediaDevices::audioInputs() : QMediaDevices::audioOutputs()) {
    if (device.id() == name) return device;
  }
  return {};
}
