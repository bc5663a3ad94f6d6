#pragma once

#include "app/base/texts/text.h"

// One element as one line of text, which another control can take in: its "specification".
namespace app {

class RyAttribute;
class RyHandler;

// The public classes find their messages by these numbers.
enum class PortableStatus {
  done = -1,
  noName = 0,
  nameInUse = 1,
  noSuchElement = 2,
  notCreated = 3,  // the text gives no element
  notAnElementText = 4,
  wrongChecksum = 5,
  wrongKind = 6,
};

struct ExportedElement {
  PortableStatus status;
  Text text = {};
};
ExportedElement getElementAsText(const RyHandler& handler, TextView name);

struct ImportedElement {
  PortableStatus status;
  RyAttribute* element = nullptr;
};
// Adds the element to the handler's list. A failure changes nothing.
ImportedElement createElementFromText(RyHandler& handler, TextView text);

}  // namespace app
