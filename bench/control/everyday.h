#pragma once

#include <string_view>

namespace bench {

// What people and programs do to a large plan, each with the picture that follows. Shows how that
// grows. Only the rows whose title holds `part`; with `activities` among that many and twice as
// many, and not among as many as the row says.
void everydayWork(std::string_view part = {}, int activities = 0);

}  // namespace bench
