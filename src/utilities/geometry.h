#pragma once

#include "platform/views/tree/view.h"

// Parts of a view's frame, in the coordinates around it:
//   frame::setY(*title, frame::maxY(*icon) + 8);
// A setter keeps what it doesn't name; setting an edge moves the view and keeps its size. Main thread.
namespace frame {

inline double minX(const View& view) { return view.frame().left(); }
inline double minY(const View& view) { return view.frame().top(); }
inline double maxX(const View& view) { return view.frame().x() + view.frame().width(); }
inline double maxY(const View& view) { return view.frame().y() + view.frame().height(); }
inline double width(const View& view) { return view.frame().width(); }
inline double height(const View& view) { return view.frame().height(); }
inline QSizeF size(const View& view) { return view.frame().size(); }

inline void setOrigin(View& view, const QPointF& origin) { view.setFrame({origin, size(view)}); }
inline void setSize(View& view, const QSizeF& size) { view.setFrame({view.frame().topLeft(), size}); }
inline void setX(View& view, double x) { setOrigin(view, {x, minY(view)}); }
inline void setY(View& view, double y) { setOrigin(view, {minX(view), y}); }
inline void setMaxX(View& view, double x) { setX(view, x - width(view)); }
inline void setMaxY(View& view, double y) { setY(view, y - height(view)); }
inline void setWidth(View& view, double width) { setSize(view, {width, height(view)}); }
inline void setHeight(View& view, double height) { setSize(view, {width(view), height}); }
inline void setCenterY(View& view, double y) { view.setCenter({view.center().x(), y}); }
inline void addY(View& view, double distance) { setY(view, minY(view) + distance); }
inline void addHeight(View& view, double more) { setHeight(view, height(view) + more); }

}  // namespace frame
