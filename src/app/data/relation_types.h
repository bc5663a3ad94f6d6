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
    Text code;  // "FS", "FF", "SS", "SF"; empty for those of the user
    Text displayName;
    Text shortText;
    Text valueString;  // how the data says it
  };

  void readSettings(KlBAIniFile& ini);
  void takeSuppliedNames(const KlBATextEntryHandler& texts);

  // The four in the order above, then those that the user has defined.
  const std::vector<Type>& all() const { return types_; }
  const Type& finishToStart() const { return types_.front(); }
  // The first of the four that the data says so; null when none does.
  const Type* findByValueString(TextView text) const;

  // The code for a value string or a German code. An empty text is "FS", any other stays.
  Text normalise(TextView text) const;
  bool isType(TextView text) const;  // in any of its spellings

 private:
  std::vector<Type> types_;
};

}  // namespace app
