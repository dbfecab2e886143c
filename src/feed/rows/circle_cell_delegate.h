#pragma once

#include <functional>

class CircleLabel;
class DongTaiComment;
class DongTaiSource;
class PostCell;

// What the row of a post tells its screen. Each may stay empty.
struct CircleCellDelegate {
  std::function<void(PostCell&, bool wasSelected)> didPressLike;
  std::function<void(PostCell&)> didPressComment;
  // The comment is null for the line of the likes.
  std::function<void(PostCell&, CircleLabel&, const DongTaiComment*)> didPressCommentLabel;
  std::function<void(PostCell&)> didPressLongArticleLabel;
  std::function<void(PostCell&, int index)> didPressImageView;
  std::function<void(PostCell&, const DongTaiSource&)> didPressSourceCircleView;
  std::function<void(PostCell&)> didPressDelete;
};
