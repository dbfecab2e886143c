#pragma once

#include <gtest/gtest.h>

#include <QProcess>
#include <QTemporaryDir>

// For a server at 127.0.0.1, signed by itself, with a key on an elliptic curve.
class TestCertificate {
  const QTemporaryDir folder_;

 public:
  TestCertificate() {
    QProcess openssl;
    openssl.start(
        "openssl",
        QProcess::splitCommand(u"req -x509 -newkey ec -pkeyopt ec_paramgen_curve:P-256 -nodes -subj /CN=test "
                               "-addext subjectAltName=IP:127.0.0.1")
            << "-out" << path << "-keyout" << keyPath);
    EXPECT_TRUE(openssl.waitForFinished(120'000) && openssl.exitCode() == 0);
  }

  const QString path = folder_.filePath("certificate");
  const QString keyPath = folder_.filePath("key");
};
