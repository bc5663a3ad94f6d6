#pragma once

#include "app/base/elements/named_list.h"
#include "app/base/texts/resource_text.h"

namespace app {

namespace KlBAObListReader {

// Appends an element for each text from that number on, made of its qualified name. A list ends at
// "ENDE--ENDE--ENDE" or at a number without a text; "DUMMY--DUMMY--DUMMY" is skipped with the text
// behind it. A filter keeps only elements that hold it in their second text. Answers whether there
// was a text at all.
bool readFromResource(KlBAListItemObList& list, int firstId, TextView filter = {},
                      TextView (*load)(int id) = loadString);

}  // namespace KlBAObListReader

namespace KlBATool {

// The text of that number, with every name of the list (such as "{element}") replaced by the ID
// string that goes with it. Null leaves the text as it is.
Text loadStringWithKeywordReplacements(int id, const KlBAListItemObList* keywords);

}  // namespace KlBATool

}  // namespace app
