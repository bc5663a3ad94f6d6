#pragma once

#include <functional>
#include <map>
#include <span>
#include <string>

#include "support/interaction/user.h"

namespace support {

// A chart before the user comes.
struct Scene {
  std::string configuration = {};
  void (*load)(gantt::YcGantt&) = loadSmallPlan;
  std::pair<std::string, std::string> definition = {};  // a piece of it, and what replaces that

  Scene with(const std::string& more) const {
    return {configuration + "\n" + more, load, definition};
  }
};

// Row 0 has 1, from 1 to 6 March; row 1 has 2, from 8 to 20; row 2 the milestone 3, on the 22nd.
extern const Scene kPlain;
// Rows: x, 1, 2, y, 3, z, 4. All nodes run from 8 to 13 March.
extern const Scene kTeams;
// Rows: 1, 1.1, 1.2, 1.2.1, 2, 3, with the IDs a to f. All run from 8 to 13 March.
extern const Scene kOutline;

// A date that some scenes have behind the built-in fields.
inline constexpr int kDue = 8;

// A day of March and a row. Whole numbers are the start of the day and the middle of the row.
struct Spot {
  double day;
  double row;
};
inline constexpr double kInTable = -100;  // in place of a day

// A user whose events are noted, as "modifying 2 moved; modified 2 moved; ".
class Dragger : public User {
 public:
  explicit Dragger(const Scene& scene);

  Point at(Spot spot);
  // The IDs from the top down, then each node that differs from how it was loaded, as
  // "2: 10-24 10 x 1.1" for start, end, duration, team and code.
  std::string outcome();

  std::string events;
  std::function<bool(const std::string& id)> refuses = [](const std::string&) { return false; };

 private:
  std::map<std::string, std::string> describeNodes();

  std::map<std::string, std::string> loaded_;
};

struct DragCase {
  const char* what;
  Scene scene;
  Spot from;
  Spot to;
  std::string outcome;
  std::string reported;  // the events in -ed
  app::KeyState keys = {};
  std::function<void(gantt::YcGantt&)> before = {};
};

// Each has its outcome from a press and a release, with moves between, and with live updates.
// Refused, it leaves all as it was.
void checkDrags(std::span<const DragCase> cases);

}  // namespace support
