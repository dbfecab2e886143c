#include "platform/views/tree/workspaces.h"

#include <xcb/xcb.h>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <optional>
#include <QGuiApplication>
#include <QWindow>

namespace {

template <class Reply>
std::unique_ptr<Reply, decltype(&std::free)> owned(Reply* reply) {
  return {reply, &std::free};
}

std::optional<uint32_t> numberOf(xcb_connection_t* connection, xcb_window_t window, const char* property) {
  const auto name = owned(xcb_intern_atom_reply(
      connection, xcb_intern_atom(connection, true, uint16_t(std::strlen(property)), property), nullptr));
  if (!name) return {};
  const auto value = owned(xcb_get_property_reply(
      connection, xcb_get_property(connection, false, window, name->atom, XCB_ATOM_CARDINAL, 0, 1), nullptr));
  if (!value || xcb_get_property_value_length(value.get()) != sizeof(uint32_t)) return {};
  return *static_cast<const uint32_t*>(xcb_get_property_value(value.get()));
}

}  // namespace

bool workspaces::isOnAnother(const QWindow& window) {
  const auto* x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
  xcb_connection_t* connection = x11 ? x11->connection() : nullptr;
  if (!connection) return false;
  constexpr uint32_t kAll = 0xffffffff;
  const xcb_window_t desktop = xcb_setup_roots_iterator(xcb_get_setup(connection)).data->root;
  const auto present = numberOf(connection, desktop, "_NET_CURRENT_DESKTOP");
  const auto own = numberOf(connection, xcb_window_t(window.winId()), "_NET_WM_DESKTOP");
  return present && own && *own != kAll && *own != *present;
}
