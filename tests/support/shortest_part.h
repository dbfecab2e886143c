#pragma once

#include <QList>

// What is left of a story that goes wrong when all is taken out without which it still does. `goesWrong`
// plays one from its beginning.
template <class Step, class GoesWrong>
QList<Step> shortestPart(QList<Step> story, GoesWrong goesWrong) {
  for (qsizetype size = story.size() / 2; size > 0; size /= 2) {
    for (qsizetype from = 0; from < story.size();) {
      QList<Step> rest = story;
      rest.remove(from, std::min(size, story.size() - from));
      if (goesWrong(rest)) {
        story = std::move(rest);
      } else {
        from += size;
      }
    }
  }
  return story;
}
