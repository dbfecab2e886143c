#pragma once

#include "support/dice.h"

#include <QByteArray>
#include <QStringList>

// Damages what is sound, and writes what nobody would. FUZZ_SEED gives other throws, and FUZZ_TIMES makes
// every test that fuzzes so many times as long.
class Fuzzer : public Dice {
 public:
  Fuzzer();

  static int rounds(int usually);

  // A few bytes get other values, mostly such as make bad counts and lengths. None before `from`.
  void overwrite(QByteArray& bytes, qsizetype from = 0);
  // Also cut, or with stretches left out, repeated or moved, or with one of the words put in. It has no room
  // behind its end, so the sanitizer sees who reads too far.
  QByteArray damaged(QByteArray bytes, const QByteArrayList& words = {});
  // So damaged, or with one value of another kind.
  QByteArray damagedJson(const QByteArray& sound);
  // The words, in any order, among odd characters and extreme numbers.
  QString text(const QStringList& words);
};
