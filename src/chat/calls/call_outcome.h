#pragma once

#include <QString>

class SingleChatDetail;

// How a call went, as lists tell it. Main thread.
struct CallOutcome {
  QString picture;  // in the folder "blue122"
  QString text;

  // `beforeDuration` stands before the length of a call that was taken.
  static CallOutcome of(const SingleChatDetail& call, const QString& beforeDuration = {});
  // In the words of the message management.
  static CallOutcome ofStored(const SingleChatDetail& call);
};
