#pragma once

#include "app/data/data_table.h"
#include "platform/ui/controls/combo_box.h"
#include "ui/names.h"

namespace app {
class KlBAListItemObList;
class RyDataTableHandler;
}  // namespace app

// Lists of data tables, of their fields and of filters. The handler may be a dialog's working copy.
namespace ui {

struct FieldOffer {
  // In the place of a table's index. With extended data tables each means all tables.
  static constexpr int kOfNodes = -1;
  static constexpr int kOfLinks = -3;
  enum class Keys { too, only, never };

  int table = kOfNodes;
  std::optional<app::DataFieldType> onlyType = {};
  std::optional<app::DataFieldType> exceptType = {};
  Keys keys = Keys::too;
  bool visibleOnly = false;
  bool pseudoFields = false;  // those that the chart works out, in front of the others
  bool brackets = false;
  bool sorted = false;
  bool emptyEntry = false;  // the first, which stands for no field
};

// Each with its reference.
std::vector<Choice<int>> listFields(const app::RyDataTableHandler& tables, const FieldOffer& offer);
// Each with its index; the empty entry stands for no table.
std::vector<Choice<int>> listTables(const app::RyDataTableHandler& tables, bool emptyEntry = false);
// The names of the filters for that kind of table whose second text contains `category`.
std::vector<Text> fillFilterComboBox(const app::KlBAListItemObList& filters, app::TableKind table,
                                     TextView category = {});

// Chooses a field or a table. It can be filled anew at any time; a reference that it does not list
// shows no entry, and stays as it is.
class RyDataTableComboBox final : public ComboBox {
 public:
  RyDataTableComboBox(const app::RyDataTableHandler& tables, Value<int> reference);

  void fill(const FieldOffer& offer) { choices_ = listFields(tables_, offer); }
  void fillTables(bool emptyEntry = false) { choices_ = listTables(tables_, emptyEntry); }
  Text shownText() const;

 private:
  int placeOf(int reference) const;

  const app::RyDataTableHandler& tables_;
  Value<int> reference_;
  std::vector<Choice<int>> choices_;
};

Layout fieldCombo(const app::RyDataTableHandler& tables, Value<int> field, const FieldOffer& offer);

}  // namespace ui
