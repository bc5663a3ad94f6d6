#pragma once

#include "app/data/field_reference.h"
#include "app/elements/element_type.h"
#include "app/settings/setting.h"
#include "ui/controls/dialog/property_page.h"
#include "ui/controls/pickers/color_picker.h"
#include "ui/controls/pickers/data_table_combo.h"

namespace app {
class RyMultiProject;
class RyBarChart;
class RyBarView;
enum class ChartMeasure;
enum class ChartSwitch;
}  // namespace app

namespace ui {

class PropertySheet;

// What the pages of a sheet work on. A document that is opened anew gets a new sheet.
struct PageContext {
  PropertySheet& sheet;
  app::RyMultiProject& project;
  app::RyBarView& view;
};

// A page of a chart's settings.
class RyBasePPGDialog : public KlBABasePPGDialog {
 public:
  // The caption by the number of its text.
  RyBasePPGDialog(int caption, DialogId helpId, const PageContext& context);

  // Something was written that the chart takes in only when its document is opened anew.
  bool needsReopening() const { return needsReopening_; }
  // Lists tables and fields again, which may have changed.
  void fillLists() const;
  virtual bool keyDown(const Input&) { return false; }

 protected:
  PropertySheet& sheet() const { return context_.sheet; }
  app::RyMultiProject& project() const { return context_.project; }
  app::RyBarView& view() const { return context_.view; }
  app::RyBarChart& chart() const;
  app::RyGlobalDataHolder& holder() const;
  bool hasRecords() const;

  // A staged value whose change needs the document opened anew.
  template <class T>
  Staged<T> builtIn(Value<T> live) {
    live.set = [this, set = live.set](const T& to) {
      set(to);
      needsReopening_ = true;
    };
    return staged(std::move(live));
  }

  Staged<bool> option(app::ChartSwitch which);
  Layout measure(app::ChartMeasure which);
  Layout fieldOf(const Staged<int>& field, std::function<FieldOffer()> offer);
  // A setting that has a color as text; 0 stands for none.
  Layout color(app::SettingsRecord& record, int settingId, Argb ifEmpty,
               const ColorOffer& offer = {});
  // Opens the dialog for elements of that kind; disabled where there is none.
  Layout elementsButton(TextView caption, app::ElementType kind);
  void administer(app::ElementType kind);

  // Fills the list now, and whenever tables or fields may have changed. A choice that waits is
  // dropped when it is no longer there under its name.
  void keepFilled(RyDataTableComboBox& list, const Staged<int>& chosen, std::function<void()> fill,
                  std::function<void()> onDrop = {});

 private:
  PageContext context_;
  bool needsReopening_ = false;
  std::vector<std::function<void()>> lists_;
};

// A page on which a data table is chosen, and what its fields are for.
class TablePage : public RyBasePPGDialog {
 protected:
  TablePage(int caption, DialogId helpId, const PageContext& context, Value<int> table);

  Layout tableField();
  // After another table has been chosen, no field has a role.
  enum class Offered { ofTable, ofAllTables };  // the latter only with extended data tables
  Layout roleField(Value<int> live, const FieldOffer& offer, Offered from = Offered::ofTable);
  Layout roleField(app::PseudoField role, const FieldOffer& offer, Offered from = Offered::ofTable);

 private:
  void resetRoles();

  Staged<int> table_;
  std::vector<Staged<int>> roles_;
};

// The list of texts from that number on, with the values that are stored for them.
std::vector<Choice<Text>> listChoices(int firstTextId, TextView category = {});

// Settings in a list, with a check box each.
struct Option {
  TextView text;
  Value<bool> value;
  std::function<bool()> enabledIf = {};
};
Layout optionList(std::vector<Option> options);

}  // namespace ui
