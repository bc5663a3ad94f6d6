// The bars of tasks show the dates of their orders, which are records of their own. Whoever changes
// a task can change its order with it, and a database that follows the events has to know.
#include <gtest/gtest.h>

#include <algorithm>
#include <map>

#include "support/control/visited_tasks.h"

namespace gantt {
namespace {

using namespace support;

enum class Bars { ofTasks, ofOrders };
// Grouping goes either by the field of the task that names its order, or by the number field of
// the order record itself.
enum class Groups { none, byField, byRecords };
// Serves as the position in an order record and as the index into entries_, so its sequence must
// match the names in addOrders().
enum OrderField { kNumber, kCustomer, kFrom, kDue };

// Order A has the tasks 1 and 2, B has 3 and 4, and C has 5.
class OrderPlan : public VisitedPlan {
 public:
  OrderPlan(Bars bars, Groups groups) : VisitedPlan({"", ""}) {
    chart.SetSize(1500, 1000);
    chart.CalendarCollection().Active().Clear();
    chart.SetVisibleProjectStart(march(1));
    chart.SetVisibleProjectEnd(march(90));
    chart.SetVerticalNodeMovementAllowed(true);
    chart.SetSelectedNodesMovingTogether(true);
    // Has to come before the layers and the grouping, which need the entries_ that it fills.
    addOrders();
    for (const YcLayer& layer : chart.LayerCollection()) {
      if (bars == Bars::ofTasks) break;
      layer.SetStartDataFieldIndex(entries_[kFrom]);
      layer.SetEndDataFieldIndex(entries_[kDue]);
      // Orders have two dates but no field for a duration.
      layer.SetDurationDataFieldIndex(-1);
    }
    chart.SetArrangement(YcArrangementType::ycArrangementTypeGroupwise);
    chart.SetGroupingField(0, groups == Groups::byRecords ? entries_[kNumber] : int(kTeam));
    for (int id = 1; id <= 5; ++id) {
      // Integer division pairs the tasks: 1 and 2 give 0 and "A", 3 and 4 give "B", 5 gives "C".
      const std::string order(1, char('A' + (id - 1) / 2));
      chart.InsertNodeRecord({std::to_string(id), "Task " + std::to_string(id), march(20 + id),
                              march(24 + id), 4, 0, "", order});
    }
    chart.InsertLinkRecord({"1", "3"});
    chart.EndLoading();
    chart.GroupNodes(groups != Groups::none);
  }

  YcDataRecordCollection orders() const {
    return chart.DataTableCollection().DataTableByName("Orders").DataRecordCollection();
  }
  int startOf(const std::string& order) const {
    return std::get<int>(valueIn(orders().DataRecordByID(order), kFrom));
  }
  // To the right by four days, and into the row of another task if it is named.
  void drag(const std::string& id, const std::string& target = "", int by = 44) {
    // Both places are read before the button goes down, so nothing that the press changes can
    // shift them. The target lends only its height; sideways the bar goes by pixels, 11 for a day.
    const auto from = placeOf(id), to = placeOf(target.empty() ? id : target);
    post({{"cmd", "mouseldown"}, {"x", std::to_string(from.X)}, {"y", std::to_string(from.Y)}});
    post({{"cmd", "mouselup"}, {"x", std::to_string(from.X + by)}, {"y", std::to_string(to.Y)}});
  }

  void showInRows(OrderField field) {
    for (const YcTableFormat& row : chart.TableCollection().Active().TableFormatCollection())
      if (row.Name() != "StandardListCaption")
        row.FormatField(1).SetTextDataFieldIndex(entries_[field]);
  }

 protected:
  // Turns the centre of a bar from the coordinates of the diagram into those of the chart, which
  // the mouse events use. The task needs a place in the view, since the result is dereferenced.
  YcPoint placeOf(const std::string& id) const {
    const YcRect diagram = chart.ComponentRect(YcComponentType::ycDiagramComponent);
    const auto bar = chart.NodeByID(id).GetPositionInView(YcViewReferencePoint::ycVRPTopLeft,
                                                          YcNodeReferencePoint::ycNRPCenterCenter);
    return {diagram.Left + bar->X, diagram.Top + bar->Y};
  }

  int entries_[4];  // of the fields of orders, as layers and cells name them

 private:
  void addOrders() {
    chart.SetExtendedDataTablesEnabled(true);
    const auto fields = chart.DataTableCollection().Add("Orders").DataTableFieldCollection();
    for (const char* const name : {"Number", "Customer", "From", "Due"}) {
      // Fields are added in the sequence of OrderField, so the index of the newest one is also its
      // OrderField, and those from kFrom on are dates.
      const YcDataTableField field = fields.Add(name);
      const int index = fields.Count() - 1;
      if (index >= kFrom) field.SetType(YcDataTableFieldType::ycDataTableFieldDateTimeType);
      field.SetPrimaryKey(index == kNumber);
      entries_[index] = field.DataFieldIndex();
    }
    chart.DataTableCollection()
        .DataTableByName("Maindata")
        .DataTableFieldCollection()
        .DataTableFieldByIndex(kTeam)
        .SetRelationshipFieldIndex(entries_[kNumber]);
    // These dates differ from those of the tasks: "A" starts on the 20th, but its tasks on the
    // 21st and 22nd. A bar that shows the wrong record is thus noticed.
    orders().Add({"A", "Miller", march(20), march(26)});
    orders().Add({"B", "Smith", march(30), march(35)});
    orders().Add({"C", "Jones", march(40), march(44)});
  }
};

TEST(SharedOrders, GoOnceWithTheBarsThatShowThem) {
  // An order moves by four days once, even if both of its tasks are dragged: "A" goes from 20 to
  // 24, not to 28. A task dropped among those of "B" changes its order instead, and then neither
  // order moves, although the mouse also went sideways.
  const struct {
    const char* what;
    std::vector<const char*> marked;
    const char* target;
    int startOfA, startOfB;
  } cases[] = {{"one task", {}, "", 24, 30},
               {"both tasks of an order", {"1", "2"}, "", 24, 30},
               {"tasks of two orders", {"1", "3"}, "", 24, 34},
               {"a task that comes into another order", {}, "4", 20, 30}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    OrderPlan plan(Bars::ofOrders, Groups::byRecords);
    for (const char* const id : c.marked) plan.chart.NodeByID(id).SetMarked(true);
    plan.drag("1", c.target);
    EXPECT_EQ(plan.startOf("A"), c.startOfA);
    EXPECT_EQ(plan.startOf("B"), c.startOfB);
  }
}

TEST(SharedOrders, AreToldByTheRowsOfTheirGroups) {
  OrderPlan plan(Bars::ofTasks, Groups::byField);
  plan.showInRows(kCustomer);
  const std::string before = plan.chart.RenderPng();
  const YcDataRecord order = plan.orders().DataRecordByID("A");
  order.SetDataField(kCustomer, "Brown");
  order.Update();
  // Taken before GroupNodes(), whose fresh grouping is the reference: the update alone must
  // already have drawn the new customer.
  const std::string after = plan.chart.RenderPng();
  plan.chart.GroupNodes(true);
  EXPECT_NE(after, before);
  EXPECT_EQ(after, plan.chart.RenderPng());
}

TEST(SharedOrders, AreNamedByTheirNewIDsAlsoAfterARefusal) {
  OrderPlan plan(Bars::ofTasks, Groups::none);
  // Renames the order while its task is on the way from "A" to "B", then refuses that move. The
  // task must go back to its old order under the new name, so neither "B" nor the outdated "A" is
  // right.
  plan.chart.YcNodeModifying([&](auto& event) {
    const YcDataRecord order = plan.orders().DataRecordByID("A");
    order.SetDataField(kNumber, "Z");
    order.Update();
    event.ReturnStatus = YcReturnStatus::ycRetStatFalse;
  });
  const YcNode task = plan.chart.NodeByID("1");
  task.SetDataField(kTeam, "B");
  task.Update();
  EXPECT_EQ(task.DataField(kTeam), FieldValue("Z"));
}

// Knows each record by a name that nobody changes, and hears only of changes.
class Database : OrderPlan {
 public:
  // The remainders by 2 and 3 combine to six kinds of plans, so six seeds in a row cover each kind
  // once.
  explicit Database(unsigned seed)
      : OrderPlan(seed % 2 ? Bars::ofOrders : Bars::ofTasks, Groups(seed % 3)) {
    dice.seed(seed);
    showInColumns({kId, kTeam, NodeField(entries_[kNumber]), NodeField(entries_[kFrom])});
    chart.DataTableCollection()
        .DataTableByName("Maindata")
        .DataTableFieldCollection()
        .DataTableFieldByIndex(kId)
        .SetEditable(true);
    // The only look at the stored records that known_ gets; from listen() on, it changes through
    // events alone.
    known_ = stored();
    listen();
  }

  void run(int steps) {
    // Stops at the first failure, as later differences would only follow from it.
    for (int step = 0; step < steps && !testing::Test::HasFailure(); ++step) {
      answer_ = oneOf({Answer::yes, Answer::no, Answer::exception, Answer::correction});
      isAsked_ = false;
      const Records before = stored();
      try {
        change();
      } catch (const std::runtime_error&) {
      }
      // Without a question nothing was refused, and the change may stand whatever answer was
      // drawn.
      const bool isRefused = isAsked_ && (answer_ == Answer::no || answer_ == Answer::exception);
      if (isRefused) {
        EXPECT_EQ(stored(), before) << log_;
      }
      EXPECT_EQ(known_, stored()) << log_;
    }
  }

 private:
  using Records = std::map<std::string, std::string>;
  enum class Answer { yes, no, exception, correction };

  // Gives the key and the joined values of a record. The name serves as the key because IDs are
  // among the things that change; for orders the same position holds the customer. The one link
  // goes by a fixed word.
  static std::pair<std::string, std::string> contentsOf(const YcDataRecord& record) {
    std::string values;
    for (int field = 0; field < std::ssize(record.AllData()); ++field) {
      const TaskModel::Value value = valueIn(record, field);
      const auto* const number = std::get_if<int>(&value);
      values += (number ? std::to_string(*number) : std::get<std::string>(value)) + ';';
    }
    const TaskModel::Value name = valueIn(record, kName);
    const bool isLink = record.DataTableName() == "Relation";
    return {isLink ? "link" : std::get<std::string>(name), values};
  }
  Records stored() const {
    Records records;
    for (const YcDataTable& table : chart.DataTableCollection())
      for (const YcDataRecord& record : table.DataRecordCollection())
        records.insert(contentsOf(record));
    return records;
  }

  void listen() {
    // A pasted task needs a name of its own, or the map would hold it and its original as one
    // record.
    chart.YcNodeCreating([this](auto& event) {
      event.Node.SetDataField(kName, "Copy " + std::to_string(++copies_));
    });
    chart.YcDataRecordModifying([this](auto& event) {
      isAsked_ = true;
      if (answer_ == Answer::exception) throw std::runtime_error("No.");
      if (answer_ == Answer::no) event.ReturnStatus = YcReturnStatus::ycRetStatFalse;
      // Tasks and orders both have their start at this position, but links have no date there.
      if (answer_ == Answer::correction && event.DataRecord.DataTableName() != "Relation")
        event.DataRecord.SetDataField(kStart, march(20 + upTo(20)));
    });
    chart.YcDataRecordCreated([this](auto& event) { known_.insert(contentsOf(event.DataRecord)); });
    chart.YcDataRecordModified([this](auto& event) {
      const auto [name, values] = contentsOf(event.DataRecord);
      EXPECT_TRUE(known_.contains(name)) << name << " changes before it is created" << log_;
      known_[name] = values;
    });
  }

  void change() {
    const YcNodeCollection nodes = chart.NodeCollection();
    std::vector<std::string> ids;
    for (const YcNode& node : nodes) ids.push_back(node.ID());
    // upTo() includes its limit, hence the - 1. The switch below therefore has six outcomes: one
    // pastes, two type and three drag.
    const auto any = [&] { return ids[upTo(ids.size() - 1)]; };
    const std::string id = any(), other = any();
    switch (upTo(5)) {
      case 0:
        log_ += "\npaste " + id;
        return paste(id);
      case 1:
      case 2: {
        const int field = oneOf<int>({kId, kTeam, entries_[kNumber], entries_[kFrom]});
        // IDs from 1 to 13 can hit one that is taken, and the letters "A" to "E" can name an order
        // that doesn't exist.
        const std::string value = field == kId ? std::to_string(1 + upTo(12))
                                  : field == kTeam || field == entries_[kNumber]
                                      ? std::string(1, char('A' + upTo(4)))
                                      : typedDay(20 + upTo(20));
        log_ += "\ntype " + value + " into " + std::to_string(field) + " of " + id;
        return typeIntoRow(rowOf(id), NodeField(field), value);
      }
      default:
        const int by = 11 * (upTo(10) - 5);
        log_ += "\ndrag " + id + " by " + std::to_string(by) + " to " + other + ", with";
        for (const YcNode& node : nodes) {
          node.SetMarked(heads());
          if (node.Marked()) log_ += " " + node.ID();
        }
        return drag(id, heads() ? other : "", by);
    }
  }

  int rowOf(const std::string& id) const {
    constexpr int kRowHeight = 30;
    const YcRect diagram = chart.ComponentRect(YcComponentType::ycDiagramComponent);
    // Dividing the height of the bar's centre drops the remainder: 15 gives row 0, and 45 gives
    // row 1. This needs rows of exactly 30 pixels.
    return (placeOf(id).Y - diagram.Top) / kRowHeight;
  }
  void paste(const std::string& id) {
    const YcPoint bar = placeOf(id);
    post({{"cmd", "click"}, {"x", std::to_string(bar.X)}, {"y", std::to_string(bar.Y)}});
    for (const char key : {'C', 'V'})
      post({{"cmd", "key"}, {"key", std::to_string(int(key))}, {"control", "1"}});
  }

  Records known_;
  Answer answer_ = Answer::yes;
  bool isAsked_ = false;
  int copies_ = 0;
  std::string log_;
};

// For other changes: --gtest_shuffle --gtest_repeat=100.
TEST(SharedOrders, AreKnownToADatabaseThatHearsTheEvents) {
  constexpr int kRuns = 12;
  // Shuffled runs get a block of seeds of their own, such as 84 to 95 for a random seed of 7,
  // while a plain run repeats 0 to 11. The traced seed is enough to repeat a failure.
  const int first = GTEST_FLAG_GET(shuffle) ? testing::UnitTest::GetInstance()->random_seed() : 0;
  for (int seed = first * kRuns; seed < (first + 1) * kRuns; ++seed) {
    SCOPED_TRACE(seed);
    Database(seed).run(30);
  }
}

}  // namespace
}  // namespace gantt
