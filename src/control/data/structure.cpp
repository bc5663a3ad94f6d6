#include "control/data/structure.h"

#include "app/data/data_table_handler.h"
#include "app/filters/filter_handler.h"
#include "app/model/document/element_usage.h"
#include "app/model/document/project.h"
#include "control/base/date_formats.h"

namespace gantt::detail {
namespace {

// Neither a relationship nor the definition could tell such a name apart.
void checkStructureName(const Binding& binding, ElementType type, TextView name) {
  if (name.find(u':') != name.npos) refuse<YcIllegalCharsFoundException>();
  const RyDataTable* const pseudo = binding.project().getDataTableHandler().getPseudoDataTable();
  if (type == ElementType::dataTable && pseudo && name == pseudo->getName()) {
    refuseElement<YcElementNameAlreadyInSpecificationException>(binding.control(), type, name);
  }
}

}  // namespace

void writeDefinitions(const Binding& binding) {
  const RyMultiProject& project = binding.project();
  project.getDataTableHandler().writeDefinitions();
  // They may name the field that has come, or has got another type. Of a filter that can't be read
  // any more, the conditions stay.
  for (RyFilter& filter : project.getFilterHandler()) {
    if (RyFilter(filter).compileCondition()) filter.compileCondition();
  }
}

void checkFieldDates(Binding&, const std::string& format) { checkStoredDates(fromUtf8(format)); }

int getFieldIndex(const Handle& field) {
  return readElement(field, kNoField, [](StructureBinding& it) { return it.field().getId(); });
}

void StructureBinding::rename(TextView name) {
  if (name == object().getName()) return;
  checkStructureName(*this, object().getElementType(), name);
  ElementBinding::rename(name);
  writeDefinitions(*this);
}

bool StructureBinding::isUsed() const {
  bool used = false;
  withFieldsByName(project(), [&] { used = ElementBinding::isUsed(); });
  return used;
}

void StructureList::checkNewName(TextView name) const {
  ElementList::checkNewName(name);
  checkStructureName(*this, object().getElementType(), name);
}

void StructureList::elementAdded(RyAttribute&, Origin) { writeDefinitions(*this); }

}  // namespace gantt::detail
