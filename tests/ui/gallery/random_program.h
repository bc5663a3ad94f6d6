#pragma once

#include <random>
#include <string>
#include <utility>
#include <vector>

#include "app/elements/attribute.h"
#include "gantt/gantt.h"

namespace gallery {

// Writes records, calendars, filters, layers and maps without a plan, while a user has dialogs
// open, and renames and removes what it has added. What is left is still there when a dialog has
// brought back its own changes, and nothing names what has gone.
class RandomProgram {
 public:
  RandomProgram(gantt::YcGantt& chart, unsigned seed) : chart_(chart), random_(seed) {}

  void write();
  void check();                           // after each input of the user
  void checkFormerNames();                // after his last one
  void forgetAdded() { added_.clear(); }  // a user who sees it may remove it

 private:
  struct Added {
    app::ElementType type;
    std::string name;
    app::Watched<app::RyAttribute> element;
  };

  int below(int end) { return static_cast<int>(random_() % end); }
  app::RyAttribute* find(app::ElementType type, const std::string& name) const;
  std::string newName() { return "Of the program " + std::to_string(++number_); }
  void writeRecord();
  template <class Collection>
  void writeElement(const Collection& all, app::ElementType type, const auto& change);

  gantt::YcGantt& chart_;
  std::mt19937 random_;
  int number_ = 0;
  std::vector<Added> added_;
  std::vector<std::pair<app::ElementType, std::string>> formerNames_;
};

}  // namespace gallery
