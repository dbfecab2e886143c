#pragma once

#include "protocol/session/engine/session_thread.h"

#include <memory>
#include <QByteArray>
#include <QString>

// A way to one host and port; it hears nobody else. Used by one block of its session at a time.
class DatagramSocket {
 public:
  using Receiver = std::function<void(const QByteArray& datagram)>;

  virtual ~DatagramSocket() = default;
  // Sends it or loses it, like every datagram.
  virtual void send(const QByteArray& datagram) = 0;
};

// Opens sockets: real ones, or those of a network that a test keeps in its hands.
class DatagramNetwork {
 public:
  virtual ~DatagramNetwork() = default;
  static DatagramNetwork& shared();
  // Null puts the real network back. Before anything is connected.
  static void install(DatagramNetwork* network);

  // The receiver is called on the thread, until the socket is destroyed there; it must not do that itself.
  virtual std::unique_ptr<DatagramSocket> connect(const QString& host, quint16 port, SessionThread& thread,
                                                  DatagramSocket::Receiver receiver) = 0;
};
