#include "api/services/login/login_code_operation.h"
#include "api/accountx.h"
#include "platform/base/manual_clock.h"
#include "protocol/session/network/datagram_network.h"
#include "support/wire.h"

#include <gtest/gtest.h>

using namespace wire;

namespace {

// The login page of a computer, which answers what it is told to.
class LoginPage final : public DatagramNetwork {
 public:
  LoginPage() { install(this); }
  ~LoginPage() override { install(nullptr); }

  std::unique_ptr<DatagramSocket> connect(const QString&, quint16, SessionThread&,
                                          DatagramSocket::Receiver receiver) override {
    struct Socket final : DatagramSocket {
      Socket(LoginPage& page, Receiver receiver) : page(page), receiver(std::move(receiver)) {}
      void send(const QByteArray& datagram) override {
        page.received.append(datagram);
        if (!page.answer.isEmpty()) receiver(page.answer);
      }
      LoginPage& page;
      Receiver receiver;
    };
    return std::make_unique<Socket>(*this, std::move(receiver));
  }

  QList<QByteArray> received;
  QByteArray answer;
};

QByteArray answer(quint16 cmd, int length, quint32 status) {
  return bytes(S{quint16(length)}, S{cmd}, 0u, 0u, status).leftJustified(length, '\0');
}

struct Phone : std::enable_shared_from_this<Phone> {
  pLoginCodeDelegate delegate;
  QList<int> codes, confirms;
};

}  // namespace

TEST(LoginCodeOperation, ShowsTheCodeAndConfirmsOnlyWhenTheUserDoes) {
  ManualClock clock;
  const auto account = std::make_shared<Accountx>();
  account->setPersonId(7);
  account->setAccount("linyue@yunshan.com");
  Accountx::setCurrentAccount(account);
  LoginPage page;
  const auto phone = std::make_shared<Phone>();
  phone->delegate.loginCodeStatus = [&](auto&, int status) { phone->codes << status; };
  phone->delegate.loginCodeConfirmStatus = [&](auto&, int status) { phone->confirms << status; };
  const auto operation = std::make_shared<LoginCodeOperation>();
  operation->setDelegate(delegateOf(phone.get(), &Phone::delegate));
  operation->setCode("abc");
  operation->setHost("not an address");
  operation->setPort(1);
  EXPECT_FALSE(operation->start());
  clock.advance(0);
  EXPECT_EQ(phone->confirms, QList<int>{-1});

  operation->setHost("192.168.1.20");
  ASSERT_TRUE(operation->start());
  operation->loginCode();
  clock.advance(9);
  EXPECT_EQ(page.received.size(), 5);
  EXPECT_TRUE(phone->codes.isEmpty());
  clock.advance(2);
  EXPECT_EQ(phone->codes, QList<int>{-1});

  for (const auto& reply : {answer(20004, 28, 1), answer(20004, 20, 0), answer(20004, 28, 0)}) {
    page.answer = reply;
    operation->loginCode();
    clock.advance(5);
  }
  EXPECT_EQ(phone->codes, (QList<int>{-1, 1, 2, 0}));
  EXPECT_EQ(page.received.size(), 8);
  EXPECT_EQ(page.received.last(), bytes(S{80}, S{20003}, 0u, 0u, Fixed{"abc", 65}, Zeros{3}));

  page.answer = answer(20006, 16, 0);
  operation->confirmLogin();
  clock.advance(5);
  EXPECT_EQ(phone->confirms, (QList<int>{-1, 0}));
  EXPECT_EQ(page.received.last(), bytes(S{344}, S{20005}, 0u, 0u, Fixed{"abc", 65}, Zeros{3}, 7u,
                                        Fixed{"linyue@yunshan.com", 260}));
  operation->cancel();
  clock.advance(5);
  EXPECT_EQ(page.received.size(), 9);
  Accountx::setCurrentAccount(nullptr);
}
