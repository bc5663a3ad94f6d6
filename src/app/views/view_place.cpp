#include "app/views/view_place.h"

namespace app {

ViewPlace ViewPlace::among(const SameNodes& same) const {
  ViewPlace place;
  place.position = position;
  place.position.top = position.top.among(same);
  place.filter = filter;
  place.former = former;
  for (Former& other : place.former)
    if (other.top) other.top = other.top->among(same);
  return place;
}

}  // namespace app
