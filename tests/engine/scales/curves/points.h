#pragma once

#include <utility>
#include <vector>

#include "engine/scales/curves/curve_points.h"

namespace engine {

// Times and values, in a form that tests can compare and print.
using Course = std::vector<std::pair<Seconds, double>>;

inline Course courseOf(const CurvePoints& points) {
  Course course;
  for (const CurvePoint& point : points) course.emplace_back(point.time, point.value);
  return course;
}

inline CurvePoints pointsOf(const Course& course) {
  CurvePoints points;
  for (const auto& [time, value] : course) {
    points.push_back({time, value, static_cast<int32_t>(points.size())});
  }
  return points;
}

}  // namespace engine
