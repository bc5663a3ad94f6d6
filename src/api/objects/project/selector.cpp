/*
 * Binds selectors to the exported functions. Making, deleting and getting go through the shared
 * descriptions, but setting has a function of its own, because the attribute there is a source or
 * a criterion whose numbers overlap with ordinary attribute ids.
 */
#include "engine/core/selectors/selector.h"

#include "api/commands/object_kind.h"

namespace api {
namespace {

constexpr ObjectKind kSelectorKind{
    .make = [](YcClient& client, KlObject&, int32_t kind) -> Ref<KlObject> {
      // The kind comes from the caller as a plain number; createError is the answer when create
      // makes no selector of it.
      return YcSelector::create(&client.system(), SelectorKind{kind});
    },
    .includes = is<YcSelector>,
    .createError = Result::unknownSelectorKind,
    .kindOf =
        [](const KlObject& selector) {
          return static_cast<int32_t>(dynamic_cast<const YcSelector&>(selector).getKind());
        },
};

constexpr AttributeRows kSelectorRows = attributes({
    member<&YcSelector::getRule, &SelectionRule::source>(SelectorAttr::source),
    member<&YcSelector::getRule, &SelectionRule::criterion>(SelectorAttr::criterion),
    gets<&YcSelector::getKind>(SelectorAttr::kind),
});
constexpr Attributes kSelector{.rows = kSelectorRows};

}  // namespace
}  // namespace api

using namespace api;

YC_LIFE_FUNCTIONS(Selector, kSelectorKind)
YC_GET_FUNCTION(Selector, only<YcSelector, kSelector>)

// The ids are those of sources and criteria; one of them is that of ObjectAttr::id.
int ycSetSelectorAttr(YcClientId clientId, YcHandle handle, int32_t attribute, int32_t value,
                      YcText text) {
  return command(__func__, clientId, {handle, attribute, value, text}, [&](YcClient& client) {
    YcSelector& selector = client.find<YcSelector>(handle, Result::unknownSelectorKind);
    // Only userValue takes the usual path through kSelector. Other numbers go to the selector,
    // which returns false for one it does not know.
    if (attribute == SelectorAttr::userValue) {
      return kSelector.access(selector, Call::toSet(client.system(), attribute, value));
    }
    return selector.set(attribute, value) ? Result::ok : Result::unknownAttribute;
  });
}
