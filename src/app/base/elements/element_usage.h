#pragma once

#include <vector>

#include "app/base/texts/text.h"

namespace app {

// Its values are named in app/elements/element_type.h.
enum class ElementType : int;
constexpr ElementType kNoElementType{-1};

// Which of several references is meant. What leaves no choice stays −1.
struct ElementReferencingStruct {
  int slot = -1;        // the text slot that holds it
  int item = -1;        // of the comma list in that slot
  int element = -1;     // that has the slot, in the list that is asked
  int subElement = -1;  // the one that has it, when it stands in a list of that element's own
};

// One walk over all elements that may refer to a certain one. The walk either asks whether the
// element is in use, and stops at the first user, or renames every reference to it.
struct KlBAElementUsageDescriptor {
  enum class Mode { check = 1, rename = 2 };
  struct User {
    ElementType elementType;
    Text name;
  };

  virtual ~KlBAElementUsageDescriptor() = default;

  const Mode mode;
  ElementType elementType = kNoElementType;  // of the element that is looked for
  Text name;
  Text ownerName;  // the table that a data field belongs to

  bool hit = false;
  std::vector<User> path;  // who uses the element, then who owns that one, and so on

 protected:
  explicit KlBAElementUsageDescriptor(Mode m) : mode(m) {}
};

struct KlBAElementUsageCheckAndBreakDescriptor final : KlBAElementUsageDescriptor {
  KlBAElementUsageCheckAndBreakDescriptor() : KlBAElementUsageDescriptor(Mode::check) {}
};

struct KlBAElementUsageRenameElementDescriptor final : KlBAElementUsageDescriptor {
  KlBAElementUsageRenameElementDescriptor() : KlBAElementUsageDescriptor(Mode::rename) {}

  Text newName;
  Text newOwnerName;
};

}  // namespace app
