#pragma once

#include <array>
#include <forward_list>
#include <functional>

#include "app/data/field_reference.h"
#include "app/elements/attribute.h"
#include "app/filters/evaluation.h"

namespace app {

class RyDataTableHandler;
class RyInterface;

// A node, link or box as filters see it. Its texts and dates are read once, however many filters
// ask for them, so this serves no longer than the object stays as it is.
class FilteredObject final : public FilterSubject {
 public:
  FilteredObject(const GfDCUser& object) : object_(object) {}
  const GfDCUser& get() const { return object_; }

  TextView getText(int code) const override;
  std::int32_t getInteger(int code) const override;
  double getDouble(int code) const override;
  std::optional<std::chrono::local_seconds> getTime(int code) const override;

 private:
  struct FieldText {
    int code;
    Text text;
  };
  struct Date {
    int code = FilterField::kNone;
    std::optional<std::chrono::local_seconds> time;
  };

  const GfDCUser& object_;
  mutable std::forward_list<FieldText> texts_;
  mutable std::array<Date, 2> dates_;  // the last ones; mostly a start and an end
};

// A named condition on the fields of a node, link or record; condition.h shows the language.
//
// It has a text and a compiled form. Whoever changes the one brings the other in step, by
// `compileCondition` or by `writeCondition`.
class RyFilter : public RyAttribute {
 public:
  enum : Slot {
    kCondition = 1,
    kTableName = 2,
    kOptions = 4,  // "i": strings are compared without regard to case
  };

  // `table` tells whether it is for nodes or for links. A new one passes everything.
  RyFilter(const RyInterface& interface, const RyDataTableHandler& tables,
           TableKind table = TableKind::mainData);

  const RyInterface& getInterface() const { return *interface_; }
  const RyDataTableHandler& getDataTableHandler() const { return *tables_; }
  TableKind getTableType() const { return static_cast<TableKind>(getElementSubType()); }
  void setTableType(TableKind table);
  bool isCaseSensitive() const { return !ignoresCase_; }
  void setCaseSensitive(bool sensitive) { setString(kOptions, sensitive ? u"" : u"i"); }
  bool isActive() const { return active_; }  // one that isn't passes nothing
  void setActive(bool active) { active_ = active; }

  // --- The two forms. ---

  const Text& getCondition() const { return getString(kCondition); }
  void setCondition(TextView text) { setString(kCondition, text); }
  // False for a faulty text, which stays as it is. Nothing passes then.
  bool compileCondition();
  bool isValid() const { return valid_; }

  RyFilterValueArr& getValueArr() { return values_; }
  const RyFilterValueArr& getValueArr() const { return values_; }
  int getNoOfSubconditions() const { return values_.getNoOfSubconditions(); }
  // Makes the text from the subconditions, and compiles it.
  bool writeCondition();
  FilterType getCodeTypeForFieldID(int code) const;
  int getBaseYear() const;                  // for years of two digits
  int completeFieldCode(int number) const;  // a filter for links counts from their table

  // For editing step by step. Subconditions of which one is not valid are only a draft: text and
  // tests keep to the last valid ones. True when they have become the condition.
  const RyFilterValueArr& getEditedValues() const { return draft_ ? *draft_ : values_; }
  bool setEditedValues(RyFilterValueArr values);

  // --- Testing objects. ---

  // True without an object. An object that lacks a record of a table that is named never passes.
  bool evaluateFilterForDCUser(const GfDCUser* object, int level = kNoSummaryBar,
                               MissingDates* missingDates = nullptr) const;
  bool passes(const FilteredObject& object, int level = kNoSummaryBar,
              MissingDates* missingDates = nullptr) const;
  // Whether the condition is about the level of summary bars.
  bool isSummaryBarFilter() const { return forSummaryBars_; }
  // Only such a filter passes a summary bar. A negative level just asks whether it is one.
  bool evaluateForSummaryBar(int level, const GfDCUser* object) const;

  // --- Operands that the user is asked for. As long as one is open, nothing passes. ---

  // Is told once when an object has been tested in vain. It must not ask right there, in the middle
  // of a pass over all objects, but after that, and have them tested again.
  using InputRequest = std::function<void(const RyFilter&)>;
  void setInputRequest(InputRequest request) { inputRequest_ = std::move(request); }
  bool awaitsInput() const;  // not after a cancel
  void cancelInput() { inputRequested_ = inputCancelled_ = true; }
  void answerInput(RyFilterValueArr values);
  void resetInputBoxValues();  // the user is asked again

  // --- As an element. ---

  void setDefaults(int table = kNoSubType) override;
  bool isEqual(const KlBANamedObject& other) const override;
  void followChanges(const RyAttribute& former, const RyAttribute& present) override;
  void handleRefElementUsage(KlBAElementUsageDescriptor& descriptor) override;
  void convertFieldReferences(const DataFieldNames& tables, FieldConversion direction) override;

 private:
  void afterReading() override;
  void slotChanged(Slot slot) override;
  bool hasOpenInput() const;
  std::vector<FilterField*> getAllFields();

  const RyInterface* interface_;
  const RyDataTableHandler* tables_;
  bool active_ = true;
  bool valid_ = true;
  bool ignoresCase_ = false;
  bool forSummaryBars_ = false;
  Transient<std::optional<RyFilterValueArr>> draft_;
  std::vector<int> usedTables_;
  std::vector<Text> fieldNames_;  // of all fields of the condition, while the tables change

  RyFilterValueArr values_;
  InputRequest inputRequest_;
  mutable bool inputRequested_ = false;
  bool inputCancelled_ = false;
};

}  // namespace app
