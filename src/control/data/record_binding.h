#pragma once

#include <map>

#include "app/data/record.h"
#include "app/model/document/task_dates.h"
#include "app/model/records/chart_objects.h"
#include "control/base/binding.h"
#include "control/base/conversions.h"
#include "gantt/node.h"

namespace gantt::detail {

// Behind a YcDataRecord, YcNode or YcLink: a record, and the fields that wait for `update`.
class RecordBinding : public BindingTo<RyNode> {
 public:
  using BindingTo::BindingTo;

  // How an event hands the record out.
  enum class Role { usual, readOnly, beingModified, beingCreated };
  Role role = Role::usual;
  bool isNode = false;                         // it stands behind a YcNode
  bool isDropped() const { return dropped_; }  // deleted while it was being created

  Text getID() const;
  app::FieldValue getDataField(int index) const;
  bool setDataField(int index, const app::FieldValue& value);
  app::FieldValues getAllData() const;
  void setAllData(const app::FieldValues& values);
  bool updateObject();
  bool deleteObject();

  // For members that need the node or link. The label names the member in the exception.
  enum class Use { reading, writing };
  void checkNotReadOnly(TextView label, Use use) const;
  // With the parameter "EventsSecurityCheck", a node is not to be changed while it is asked about.
  enum class Operation { deleting = 1, writing = 4 };
  void checkEventsSecurity(Operation operation) const;
  void checkFieldIndex(int index) const;

 private:
  int tableIndex() const;
  bool writesThrough() const { return role == Role::beingModified || role == Role::beingCreated; }
  bool isDirect() const;
  bool isIdentifying(int index) const;
  void write(RyNode& target, int index, const app::FieldValue& value) const;
  std::unique_ptr<RyNode> copyWithPendingFields() const;
  bool commit(RyNode* newValues, const app::WrittenFields& written);

  std::map<int, app::FieldValue> pending_;
  bool dropped_ = false;
};

template <class Public>
std::shared_ptr<RecordBinding> bindRecord(ActXBaseControl& control, RyNode& record) {
  auto binding = std::make_shared<RecordBinding>(control, record);
  binding->isNode = std::is_same_v<Public, YcNode>;
  return binding;
}

// Null gives an empty handle.
template <class Public>
Public recordHandle(ActXBaseControl& control, RyNode* record) {
  return record ? handleFor<Public>(bindRecord<Public>(control, *record)) : Public();
}
// The same for the record of a node or link.
template <class Public>
Public recordHandle(ActXBaseControl& control, const GfDCUser* object) {
  return recordHandle<Public>(control, object ? recordOf(*object) : nullptr);
}

// Null for an empty handle, one of another control, and a record that is no node of the chart.
inline const GfNode* barOf(const YcNode& node, const ActXBaseControl& control) {
  const auto record = node ? argumentOf<RecordBinding>(node, control) : nullptr;
  return record ? record->object().getGfNode() : nullptr;
}

}  // namespace gantt::detail
