/*
 * Serves the attributes, creation and deletion of value lines, which are either date lines or
 * numeric lines. Each of the two has its own table on top of the shared kValueLine, and
 * valueLineAttributes chooses between them by the kind of the line. Rows for date lines in the
 * shared table answer wrongValueLineKind for a line of the other class.
 */
#include "engine/scales/grids/value_lines.h"

#include "api/objects/scales/grids_and_lines.h"

namespace api {
namespace {

// One number holds both the container and the entry within it; DataField splits it, and
// getDateField puts it together again.
void setDateField(YcDateLine& line, int32_t number) {
  const DataField field(number);
  line.dataContainerIndex = static_cast<int16_t>(field.container);
  line.dataFieldIndex = static_cast<int16_t>(field.entry);
}

int32_t getDateField(const YcDateLine& line) {
  // A negative index is answered as it stands, without the container. Otherwise container 2 and
  // entry 5 give 2 * entriesPerContainer + 5.
  if (line.dataFieldIndex < 0) return line.dataFieldIndex;
  return line.dataContainerIndex * DataField::entriesPerContainer + line.dataFieldIndex;
}

constexpr AttributeRows kValueLineRows = attributes({
    gets<&YcValueLine::getKind>(ValueLineAttr::kind),
    sets<&YcDateLine::snapTarget>(ValueLineAttr::snapTarget)
        .onOff()
        .otherClassIs(Result::wrongValueLineKind),
    repainting(value<setDateField, getDateField>(ValueLineAttr::dateField))
        .otherClassIs(Result::wrongValueLineKind),
});
constexpr Attributes kValueLine = repaintingTable(kValueLineRows, &kGridAndLine);

void setLineDate(YcDateLine& line, Seconds time) {
  // A time of 0 is ignored, so the line keeps its date.
  if (time != 0) line.date = time;
}

constexpr AttributeRows kDateLineRows = attributes({
    repainting(value<setLineDate, &YcDateLine::getDate>(ValueLineAttr::date))
        .noneIs(Result::noReferenceTime),
});
constexpr Attributes kDateLine = repaintingTable(kDateLineRows, &kValueLine);

constexpr AttributeRows kNumericLineRows = attributes({
    repainting(value<&YcNumericLine::value>(ValueLineAttr::value)),
});
constexpr Attributes kNumericLine = repaintingTable(kNumericLineRows, &kValueLine);

const Attributes& valueLineAttributes(KlObject& object) {
  return objectAs<YcValueLine>(object).getKind() == ValueLineKind::date ? kDateLine : kNumericLine;
}

constexpr ObjectKind kValueLineKind{
    .make = [](YcClient& client, KlObject&, int32_t kind) -> Ref<KlObject> {
      switch (ValueLineKind{kind}) {
        case ValueLineKind::byDefault:
        case ValueLineKind::date:
          return make<YcDateLine>(&client.system());
        case ValueLineKind::numeric:
          return make<YcNumericLine>(&client.system());
      }
      // Reached for numbers that match no case above.
      return nullptr;
    },
    .includes = is<YcValueLine>,
    .createError = Result::wrongValueLineKind,
    .remove = deleteDrawnObject,
    .kindOf =
        [](const KlObject& line) {
          return int32_t(static_cast<const YcValueLine&>(line).getKind());
        },
};

}  // namespace
}  // namespace api

using namespace api;

YC_LIFE_FUNCTIONS(ValueLine, kValueLineKind)
YC_ATTRIBUTE_FUNCTIONS(ValueLine, valueLineAttributes)
