#include "platform/views/tree/workspaces.h"

#include <xcb/xcb.h>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <QGuiApplication>
#include <QList>
#include <QWindow>

namespace {

template <class Reply>
std::unique_ptr<Reply, decltype(&std::free)> owned(Reply* reply) {
  return {reply, &std::free};
}

xcb_atom_t atom(xcb_connection_t* connection, const char* name) {
  const auto reply = owned(xcb_intern_atom_reply(
      connection, xcb_intern_atom(connection, true, uint16_t(std::strlen(name)), name), nullptr));
  return reply ? reply->atom : xcb_atom_t(XCB_ATOM_NONE);
}

// At most some twenty are ever set.
QList<uint32_t> property(xcb_connection_t* connection, xcb_window_t window, const char* name,
                         xcb_atom_t type) {
  const auto value = owned(xcb_get_property_reply(
      connection, xcb_get_property(connection, false, window, atom(connection, name), type, 0, 64), nullptr));
  if (!value || value->format != 32) return {};
  const auto* const first = static_cast<const uint32_t*>(xcb_get_property_value(value.get()));
  return {first, first + value->value_len};
}

xcb_connection_t* desktop() {
  const auto* x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
  return x11 ? x11->connection() : nullptr;
}

}  // namespace

bool workspaces::areTold() { return desktop(); }

bool workspaces::isOnAnother(const QWindow& window) {
  xcb_connection_t* const connection = desktop();
  if (!connection) return false;
  constexpr uint32_t kAll = 0xffffffff;
  const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(connection)).data->root;
  const auto own = xcb_window_t(window.winId());
  const auto present = property(connection, root, "_NET_CURRENT_DESKTOP", XCB_ATOM_CARDINAL);
  const auto place = property(connection, own, "_NET_WM_DESKTOP", XCB_ATOM_CARDINAL);
  if (present.isEmpty() || place.isEmpty() || place[0] == kAll || place[0] == present[0]) return false;
  // It was minimised before the user went there.
  const auto states = property(connection, own, "_NET_WM_STATE", XCB_ATOM_ATOM);
  return !states.contains(atom(connection, "_NET_WM_STATE_HIDDEN"));
}
