#pragma once

#include "app/elements/handler.h"
#include "app/filters/filter.h"

namespace app {

// The filters of a document, and how their conditions are shown to users.
class RyFilterHandler : public ElementHandler<RyFilter> {
 public:
  RyFilterHandler(RyGlobalDataHolder& holder, const RyInterface& interface,
                  const RyDataTableHandler& tables);

  RyFilter* getFilterByName(TextView name) const { return find(name); }
  // At the end of the list. Without a name it gets the first free one of "New Filter 0", … .
  RyFilter& newFilter(TextView name, TableKind table = TableKind::mainData);
  void deleteFilterByName(TextView name);
  void deleteLastFilter();

  // For all filters, also those that come later.
  void setInputRequest(RyFilter::InputRequest request);

  std::unique_ptr<RyAttribute> newElement() const override;

  // In the cells of a dialog, operators are words, and strings have no quotes. Messages leave out
  // the names of tables, which visitors don't know.
  enum class Shown { inDescription, inMessage, inCell };
  Text getValueDisplayText(const RyFilterValue& value, Shown shown) const;
  // One line.
  Text getConditionDisplayText(const RyFilter& filter, Shown shown = Shown::inDescription) const;

  // Such as " <today>"; empty for a data field.
  static Text getPseudoFieldText(int code);
  static int parsePseudoFieldText(TextView text);  // FilterField::kNone for any other text

 private:
  const RyInterface& interface_;
  const RyDataTableHandler& tables_;
  RyFilter::InputRequest inputRequest_;
};

}  // namespace app
