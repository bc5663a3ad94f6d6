#pragma once

#include <span>

#include "app/base/texts/text.h"
#include "app/settings/parameter_flags.h"

// Where the flags of the parameter record stand in a configuration.
namespace app {

inline constexpr TextView kParameterSection = u"Parameter";
inline constexpr TextView kFieldSection = u"EncryptedDataFieldIDs";
inline constexpr TextView kBarParameterSection = u"BarParameter";
inline constexpr TextView kResourceSchedulingSection = u"ResourceScheduling";

struct FlagKey {
  enum class Rule {
    plain,
    readOnly,
    writeOnly,
    unlessInitial,  // the key is removed while the flag has its initial value
    withText,       // its value carries a second one: the record has a row of its own for it
    older,          // of older configurations: it counts where the newer one below it is missing
    extension,      // read only where the extensions of editing are chosen one by one
    readOnlyExtension,
  };

  ParameterFlag flag;
  TextView section;  // empty: the flag isn't stored
  TextView key;
  bool initial;
  Rule rule = Rule::plain;
};

std::span<const FlagKey> flagKeys();

}  // namespace app
