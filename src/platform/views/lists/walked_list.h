#pragma once

class View;

// A list through which the arrows lead, see KeyFocus. It remembers where they have been; View::walk() goes on
// from there.
class WalkedList {
 public:
  virtual ~WalkedList() = default;

  // What shows the row or item where the keys are, or would come to. Null when the list is empty.
  virtual View* walkedItem() = 0;
  // They come: to where they have been if that is in view, else to the first or last item that is. The list
  // may scroll to show the whole of it, unless they come with its screen: whoever has been reading there goes
  // on at the same place.
  virtual void enterWalk(bool atEnd, bool mayScroll) = 0;
};
