#pragma once

#include <QString>

struct CircleCellDelegate;
class DongTaiComment;
class ViewController;

// What taps on a post do, the same on every screen that shows one.
namespace post_taps {

// Pictures, which with `mayForward` can go on into a chat, and the quoted post. The answers must not outlive
// the screen.
void answer(CircleCellDelegate& answers, ViewController& screen, bool mayForward);

void openDetail(qint64 dongTaiSid);
void setLiked(qint64 dongTaiSid, bool isLiked);

// A tap on a comment: the user's own is offered for deletion; another one is to be answered, and the result
// is then what the empty field says. Null when there is nothing to answer.
QString pressComment(const DongTaiComment& comment);

}  // namespace post_taps
