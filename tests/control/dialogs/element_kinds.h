#pragma once

#include <vector>

#include "app/elements/element_type.h"
#include "support/control/plans.h"
#include "support/controls/script.h"

namespace support {

// A kind of elements that has a dialog. What is checked of each stands in elements_test.cpp.
struct ElementsRow {
  const char* name;  // of its tests
  app::ElementType type;
  // Changes the first element, and what the configuration then holds.
  std::function<void(Script& user)> change;
  std::string stored;

  bool isShown = true;          // the picture tells of that change
  bool extendedTables = false;  // without them no table can be added
  int nameColumn = 0;
  int moveUp = 14625;  // the text of that button
  // For the dialog of one element, which the user has opened. Without it there is none.
  std::function<void(Script& user)> edit = {};
  // What is asked when each cell of an element is changed.
  std::function<void(Script& user)> answer = [](Script&) {};
};

std::vector<ElementsRow> elementsRows();

// Uses each of them.
gantt::YcGantt planWithAllElements(bool extendedTables,
                                   const gantt::YcConfigurationStorage& storage = {});

}  // namespace support
