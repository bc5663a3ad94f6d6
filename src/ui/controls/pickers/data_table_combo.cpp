/*
 * Lists data tables, their fields and the names of filters, and offers tables or fields in a combo
 * box bound to an integer reference. For fields, the tables are settled first, then each field is
 * tested against the offer, and the remaining ones get their texts and may be sorted. The combo
 * box keeps the choices but no selected position: it looks the reference up in them whenever it is
 * asked. It has nothing to show until it has been filled.
 */
#include "ui/controls/pickers/data_table_combo.h"

#include <algorithm>

#include "app/data/data_table_handler.h"
#include "app/data/interface.h"
#include "app/settings/parameters.h"

namespace ui {
namespace {

std::vector<const app::RyDataTable*> offeredTables(const app::RyDataTableHandler& tables,
                                                   const FieldOffer& offer) {
  std::vector<const app::RyDataTable*> offered;
  int index = offer.table;
  // The pseudo table comes first so that its fields lead the list, and only where no table is
  // named by its index.
  if (index < 0 && offer.pseudoFields) offered.push_back(tables.getPseudoDataTable());
  const app::RyParameterData* const parameters = tables.getInterface().getParameterData();
  // Without extended data tables, -3 is replaced by the index of the relation table and another
  // negative value by that of the main table. Otherwise the index stays negative, and all tables
  // are taken below.
  if (index < 0 && parameters && !tables.getInterface().hasExtendedDataTables()) {
    index = parameters->getDataTableYcDCIndex(
        index == FieldOffer::kOfLinks ? app::TableKind::relation : app::TableKind::mainData);
  }
  if (index >= 0) {
    offered.push_back(tables.getDataTableByYcDCIndex(index));
  } else {
    for (int position = 0; position < tables.getNoOfDataTables(); ++position) {
      offered.push_back(tables.getDataTableByIndex(position));
    }
  }
  // Lookups that gave null are dropped here, because listFields dereferences every entry.
  std::erase(offered, nullptr);
  return offered;
}

bool isOffered(const app::RyDataTableField& field, const FieldOffer& offer) {
  // This is the setting that shuts the field out: `never` for a primary key, `only` for another
  // field. `too` equals neither, so it admits both.
  const FieldOffer::Keys excluding =
      field.isPrimaryKey() ? FieldOffer::Keys::never : FieldOffer::Keys::only;
  // An unset exceptType differs from every type and excludes nothing, whereas an unset onlyType
  // has to be tested for.
  return (!offer.onlyType || field.getType() == offer.onlyType) &&
         field.getType() != offer.exceptType && !(offer.visibleOnly && field.isHidden()) &&
         offer.keys != excluding;
}

}  // namespace

// The blank in front of a pseudo field keeps it in front when they are sorted.
std::vector<Choice<int>> listFields(const app::RyDataTableHandler& tables,
                                    const FieldOffer& offer) {
  std::vector<Choice<int>> choices;
  if (offer.emptyEntry) choices.push_back({{}, app::kNoField});
  for (const app::RyDataTable* const table : offeredTables(tables, offer)) {
    for (int position = 0; position < table->getDataTableFieldCount(); ++position) {
      const app::RyDataTableField& field = *table->getDataTableField(position);
      if (!isOffered(field, offer)) continue;
      const int entry = field.getEncryptedYcDCEntry();
      choices.push_back({tables.getFieldTextByEncryptedYcDCEntry(
                             entry, {.brackets = offer.brackets, .blankBeforePseudoField = true}),
                         entry});
    }
  }
  if (offer.sorted) {
    // Comparing in capitals ignores case. The stable sort leaves fields of the same name in the
    // order of their tables.
    std::ranges::stable_sort(choices, {},
                             [](const Choice<int>& one) { return app::inCapitals(one.text); });
  }
  return choices;
}

std::vector<Choice<int>> listTables(const app::RyDataTableHandler& tables, bool emptyEntry) {
  std::vector<Choice<int>> choices;
  if (emptyEntry) choices.push_back({{}, app::kNoTable});
  for (int position = 0; position < tables.getNoOfDataTables(); ++position) {
    const app::RyDataTable& table = *tables.getDataTableByIndex(position);
    // The value is the table's own index, not its position in this loop.
    choices.push_back({table.getName(), table.getYcDCIndex()});
  }
  return choices;
}

std::vector<Text> fillFilterComboBox(const app::KlBAListItemObList& filters, app::TableKind table,
                                     TextView category) {
  std::vector<Text> names;
  for (const auto& filter : filters) {
    if (filter->getElementSubType() == static_cast<int>(table) &&
        filter->getSecondText().find(category) != Text::npos) {
      names.push_back(filter->getName());
    }
  }
  return names;
}

// The base is built before choices_ and reference_, so these callbacks must not run until
// construction is over. They read the members at each call and so follow a later fill.
RyDataTableComboBox::RyDataTableComboBox(const app::RyDataTableHandler& tables,
                                         Value<int> reference)
    : ComboBox({[this] { return static_cast<int>(choices_.size()); },
                [this](int index) { return choices_.at(index).text; }},
               {[this] { return placeOf(reference_.get()); },
                [this](int index) { reference_.set(choices_.at(index).value); }}),
      tables_(tables),
      reference_(std::move(reference)) {}

Text RyDataTableComboBox::shownText() const {
  const int place = placeOf(reference_.get());
  return place < 0 ? Text() : choices_[place].text;
}

// A reference below kNoField is raised to it and so finds the empty entry of a field list, if
// there is one. The first match wins; -1 means that the reference is not listed.
int RyDataTableComboBox::placeOf(int reference) const {
  const auto found =
      std::ranges::find(choices_, std::max(reference, app::kNoField), &Choice<int>::value);
  return found == choices_.end() ? -1 : static_cast<int>(found - choices_.begin());
}

Layout fieldCombo(const app::RyDataTableHandler& tables, Value<int> field,
                  const FieldOffer& offer) {
  // The offer is used up by the fill, but the combo box keeps a reference to `tables`, which must
  // outlive it.
  const auto made = std::make_shared<RyDataTableComboBox>(tables, std::move(field));
  made->fill(offer);
  return made;
}

}  // namespace ui
