/*
 * Holds what the settings pages share: controls bound to staged values, lists that can be filled
 * again, and the handling of a data table with the roles of its fields. Helpers turn a live getter
 * and setter into a staged value and hand it to a control. Lists register a refill with the page,
 * which runs when tables or fields may have changed. On a table page, the choice of table governs
 * which fields are offered and whether the roles survive.
 */
#include "ui/dialogs/pages/page.h"

#include "app/base/texts/color_text.h"
#include "app/base/texts/resource_list.h"
#include "app/data/interface.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/options.h"
#include "app/model/document/project.h"
#include "app/settings/parameters.h"
#include "app/views/bar_view.h"
#include "platform/ui/controls/edit.h"
#include "ui/controls/dialog/values.h"
#include "ui/controls/grid/check_box_grid.h"
#include "ui/controls/grid/grid_listener.h"
#include "ui/dialogs/pages/property_sheet.h"
#include "ui/elements/show_dialog.h"

namespace ui {
namespace {

// The grid is its own listener. GridListener comes first among the bases so that it is constructed
// before the grid receives this as its listener.
class OptionList final : private GridListener, public RyCheckBoxGridCtrl {
 public:
  explicit OptionList(std::vector<Option> options)
      : RyCheckBoxGridCtrl(this), options_(std::move(options)) {
    look.rows = static_cast<int>(options_.size());
    for (int item = 0; item < look.rows; ++item) addItem(item, options_[item].text);
  }

 private:
  void refresh() override {
    // Checks and enabling are read again from the values on each refresh, so the grid keeps no
    // state of its own that could differ from them.
    RyCheckBoxGridCtrl::refresh();
    for (int item = 0; item < std::ssize(options_); ++item) {
      const Option& option = options_[item];
      checkItem(item, option.value.get());
      // An option without a condition is enabled.
      enableItem(item, !option.enabledIf || option.enabledIf());
    }
  }
  Answer optionToggling(KlBAGridCtrl&, int item, bool toCome) override {
    // toCome is the state after the toggle, so it is stored as it is and not inverted.
    options_[item].value.set(toCome);
    return Answer::accept;
  }

  std::vector<Option> options_;
};

}  // namespace

std::vector<Choice<Text>> listChoices(int firstTextId, TextView category) {
  app::KlBAListItemObList list;
  app::KlBAObListReader::readFromResource(list, firstTextId);
  return choicesOf(list, category);
}

Layout optionList(std::vector<Option> options) {
  return std::make_shared<OptionList>(std::move(options));
}

RyBasePPGDialog::RyBasePPGDialog(int caption, DialogId helpId, const PageContext& context)
    : KlBABasePPGDialog(app::loadString(caption), helpId), context_(context) {}

app::RyBarChart& RyBasePPGDialog::chart() const { return view().getChart(); }
app::RyGlobalDataHolder& RyBasePPGDialog::holder() const { return project().getGlobalDataHolder(); }
bool RyBasePPGDialog::hasRecords() const { return !project().isEmpty(); }

// Runs in the order of registration. Table pages register the list of tables first, so a table
// choice that falls away resets the roles before the lists of fields are filled.
void RyBasePPGDialog::fillLists() const {
  for (const auto& fill : lists_) fill();
}

// The control is held by reference and must exist whenever the lists are refilled. The staged
// value and both functions are copied.
void RyBasePPGDialog::keepFilled(RyDataTableComboBox& list, const Staged<int>& chosen,
                                 std::function<void()> fill, std::function<void()> onDrop) {
  fill();
  lists_.push_back([=, &list] {
    // Compares names, because a number can come to mean something else. If a waiting choice showed
    // "Start" and the same number shows "Finish" after filling, the choice is dropped. One that
    // was never changed is left alone, as it only mirrors the stored value.
    const Text former = list.shownText();
    fill();
    if (!chosen.changed() || list.shownText() == former) return;
    chosen.drop();
    if (onDrop) onDrop();
  });
}

Staged<bool> RyBasePPGDialog::option(app::ChartSwitch which) {
  return staged(Value<bool>{[=, this] { return getOption(chart(), which); },
                            [=, this](bool on) { setOption(chart(), which, on); }});
}

Layout RyBasePPGDialog::measure(app::ChartMeasure which) {
  const Value<int> live{[=, this] { return getOption(chart(), which); },
                        [=, this](int value) { setOption(chart(), which, value); }};
  // Both ends belong to the range: with 1 as least and 10 as most, 10 is accepted and 11 is
  // refused.
  const auto isInRange = [range = rangeOf(which)](double value) {
    return value >= range.least && value <= range.most;
  };
  return edit(typedInteger(staged(live), isInRange), {.characters = 6, .align = Align::far});
}

// The offer is a function so that each refill asks for it anew. A plain value would keep the table
// that was chosen when the page was built.
Layout RyBasePPGDialog::fieldOf(const Staged<int>& field, std::function<FieldOffer()> offer) {
  const auto list = std::make_shared<RyDataTableComboBox>(project().getDataTableHandler(), field);
  keepFilled(*list, field, [&list = *list, offer] { list.fill(offer()); });
  return list;
}

Layout RyBasePPGDialog::color(app::SettingsRecord& record, int settingId, Argb ifEmpty,
                              const ColorOffer& offer) {
  const Value<Text> stored = text(record, settingId);
  // Color 0 is written as an empty text, not as a color string, which keeps "none" distinct from a
  // real color.
  const Value<Argb> live{
      [=] { return app::KlBATool::getGFCOLOR(stored.get(), ifEmpty); },
      [=](Argb color) { stored.set(color == 0 ? Text() : app::KlBATool::getColorString(color)); }};
  return colorPicker(holder(), staged(live), offer);
}

Layout RyBasePPGDialog::elementsButton(TextView caption, app::ElementType kind) {
  return button(caption, [=, this] { administer(kind); }).enabledIf([=, this] {
    return canShowDialog(chart(), kind);
  });
}

void RyBasePPGDialog::administer(app::ElementType kind) {
  // The dialog's changes are in effect at once and not staged, so the sheet is told that Cancel
  // can't undo them.
  if (showDialog(sheet().context(), chart(), {kind}).changed) sheet().noteChange();
}

TablePage::TablePage(int caption, DialogId helpId, const PageContext& context, Value<int> table)
    : RyBasePPGDialog(caption, helpId, context), table_(builtIn(std::move(table))) {}

Layout TablePage::tableField() {
  const auto list = std::make_shared<RyDataTableComboBox>(project().getDataTableHandler(), table_);
  // A dropped table choice only resets the roles here. The refill of the other lists is already
  // under way, and calling fillLists() would start it again from within.
  keepFilled(
      *list, table_, [&list = *list] { list.fillTables(); }, [this] { resetRoles(); });
  // Roles are reset before the lists are filled, so that the fields of the new table are listed
  // with no old choice among them.
  return Layout(list).onChange([this] {
    resetRoles();
    fillLists();
  });
}

Layout TablePage::roleField(Value<int> live, const FieldOffer& offer, Offered from) {
  roles_.push_back(builtIn(std::move(live)));
  return fieldOf(roles_.back(), [=, this] {
    const bool all =
        from == Offered::ofAllTables && project().getInterface().hasExtendedDataTables();
    FieldOffer present = offer;
    // Uses the staged table, so the fields follow a choice that has not been applied yet.
    present.table = all ? FieldOffer::kOfNodes : table_.get();
    return present;
  });
}

Layout TablePage::roleField(app::PseudoField role, const FieldOffer& offer, Offered from) {
  app::RyParameterData& roles = project().getParameterData();
  return roleField({[&roles, role] { return roles.getEncryptedYcDCEntry(role); },
                    [&roles, role](int field) { roles.setEncryptedYcDCEntry(role, field); }},
                   offer, from);
}

// Waiting choices are dropped in any case. If another table is chosen, each role is then staged as
// no field; if the table choice was itself dropped, the roles show their stored values again.
void TablePage::resetRoles() {
  for (const Staged<int>& role : roles_) {
    role.drop();
    if (table_.changed()) role.set(app::kNoField);
  }
}

}  // namespace ui
