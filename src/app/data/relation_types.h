#pragma once

#include <vector>

#include "app/base/texts/text.h"

namespace app {

class KlBAIniFile;
class KlBATextEntryHandler;

// The types of links, as the section "Relationships" of a configuration spells them.
class RelationTypes {
 public:
  struct Type {
    Text code;        // "FS", "FF", "SS", "SF"; for those of the user their short text
    Text germanCode;  // "EA", "EE", "AA", "AE"; empty for those of the user
    Text displayName;
    Text shortText;
    Text valueString;  // how the data says it
  };

  void readSettings(KlBAIniFile& ini);
  void takeSuppliedNames(const KlBATextEntryHandler& texts);

  // The four in the order above, then those that the user has defined.
  const std::vector<Type>& all() const { return types_; }
  const Type& finishToStart() const { return types_.front(); }
  // Null when the data says none of them so.
  const Type* findByValueString(TextView text) const;
  // In any spelling; an empty text is finish-to-start.
  const Type* find(TextView text) const;
  // The code of the type, if it is one; any other text stays.
  Text normalise(TextView text) const;
  // As a link's record has what the data says: the short text, and none for finish-to-start. What
  // is no type stays.
  Text asStored(TextView text) const;

 private:
  std::vector<Type> types_;
};

// A lag of 0 isn't stored either. "0.5" is one, although it begins like none, and so is a text
// without a number.
bool isNoLag(TextView lag);

}  // namespace app
