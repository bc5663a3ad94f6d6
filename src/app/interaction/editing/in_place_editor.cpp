/*
 * Decides which shown fields can be edited, keeps one of them open, and writes the text that was
 * typed for it. Its state is the open field, the text noted at the opening and the last message.
 * Whether the field can still be edited is not stored: determineEditField is asked anew whenever
 * the state is read, so a field counts as closed once its object or its permission has gone.
 * Opening goes through that check and the application's event to `begin`, and setCurrentFieldText
 * then compares with the noted text before it commits to a record or a box.
 */
#include "app/interaction/editing/in_place_editor.h"

#include <algorithm>
#include <iterator>

#include "app/appearance/boxes/object_container.h"
#include "app/appearance/formats/format_translation.h"
#include "app/appearance/formats/multi_state.h"
#include "app/appearance/visitor_pictures.h"
#include "app/base/dates/date_reader.h"
#include "app/base/texts/refusal_text.h"
#include "app/base/texts/resource_text.h"
#include "app/data/data_table_handler.h"
#include "app/grouping/operations/grouped_fields.h"
#include "app/grouping/operations/selection.h"
#include "app/grouping/rows/logic_node.h"
#include "app/interaction/boxes/box_changes.h"
#include "app/interaction/editing/field_texts.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/settings/global_data.h"
#include "app/settings/parameters.h"
#include "app/views/bar_view.h"
#include "wrapper/appearance.h"

namespace app {
namespace {

// Where the text of an editable field is kept. That of a box has no record.
struct EditedValue {
  // Null for the field of a box, so test this or the box before using it.
  RyNode* record = nullptr;
  int field = kNoField;
  DataFieldType type = DataFieldType::string;
  bool isMultiState = false;
};

// In the table, a parent of the outline is a node like any other. A bar that shares its row has no
// cells of its own there: its label stands for them.
bool isEditingSwitchedOn(RyBarChart& chart, const ShownField& field) {
  using enum ParameterFlag;
  const RyParameterData& parameters = chart.getParameterData();
  if (!parameters.isAnySpecialInplaceEditingFlagEnabled()) return false;
  // Boxes have no flag of their own here: it is enough that one of the special flags is on.
  if (!field.getNode()) return true;
  const bool ofGroup = field.getNode()->getHeadedGroup() != nullptr;
  const bool hasCells = !isInSharedRow(chart.getGroupHandler(), *field.getNode());
  // For a bar in a shared row this test fails while table editing is switched on, and the table's
  // flags decide below. An ordinary node's label can then be edited even with
  // barShowInPlaceEditorOnNode off. With table editing off, the flags for nodes count again.
  if (field.getLayer() && (hasCells || !parameters.getFlag(barShowInPlaceEditorOnTable))) {
    return parameters.getFlag(ofGroup ? barShowInPlaceEditorOnGroupNode
                                      : barShowInPlaceEditorOnNode);
  }
  const bool inOutline = chart.isOutline();
  return parameters.getFlag(ofGroup && !inOutline ? barShowInPlaceEditorOnGroupTable
                                                  : barShowInPlaceEditorOnTable);
}

std::optional<EditedValue> editableDataField(RyBarChart& chart, const RyLogicNode& node,
                                             int entry) {
  const RyDataTableHandler& tables = chart.getProject().getDataTableHandler();
  const RyDataTableField* const definition =
      entry < 0 ? nullptr : tables.getDataTableFieldByEncryptedYcDCEntry(entry);
  // An entry holds both the table and the field, and one below zero means no data field. Fields of
  // the pseudo table are refused whatever their definition says.
  if (!definition || !definition->isEditable() ||
      &definition->getDataTable() == tables.getPseudoDataTable()) {
    return {};
  }
  auto* const record = dynamic_cast<RyNode*>(node.getDataContainer(tableOfEntry(entry)));
  const int field = fieldOfEntry(entry);
  // The record is part of the question, so of two rows in one column, one may be editable and the
  // other not.
  if (!record || !mayDataFieldBeModified(chart, *record, field) ||
      isDateOfSummaryBar(chart, *record, field)) {
    return {};
  }
  return EditedValue{record, field, definition->getType()};
}

// Nothing for a field that can't be edited.
std::optional<EditedValue> determineEditField(RyBarChart& chart, const ShownField& field) {
  const GfFormat* const format = field.getGfFormat();
  // A kept ShownField holds a mere name, which the present format may no longer have, so it is
  // looked up before its attributes are read.
  if (!format || !isEditingSwitchedOn(chart, field) ||
      std::ranges::count(format->fieldNames(), field.getName()) == 0) {
    return {};
  }
  const AspectOf<FieldAttr> shown = format->field(field.getName());
  const FieldKind kind = shown.get(FieldAttr::kind);
  if ((kind != FieldKind::text && kind != FieldKind::symbol) || !shown.get(FieldAttr::editable)) {
    return {};
  }
  // The default EditedValue says just that the text may be edited: it has no record, the type
  // string and no states.
  if (field.getBox()) return kind == FieldKind::text ? std::optional(EditedValue()) : std::nullopt;

  const RyFormat* const definition = field.getRyFormat();
  const int states =
      definition ? getMultiStateFieldDataIndex(*definition, field.getName()) : kNoField;
  if (kind == FieldKind::symbol && states == kNoField) return {};
  // For a multi-state field, the entry of its states replaces that of the shown data. The node can
  // be dereferenced, since a field without a box has a format only if it has a node.
  std::optional<EditedValue> value = editableDataField(
      chart, *field.getNode(), states != kNoField ? states : shown.get(FieldAttr::dataField));
  if (value) value->isMultiState = states != kNoField;
  return value;
}

}  // namespace

bool RyInPlaceEditor::isOpen() const {
  // False does not mean that field_ is empty: it stays set when its object has gone, until `close`
  // or the next opening.
  return field_ && determineEditField(view_.getChart(), *field_);
}

void RyInPlaceEditor::open(const ShownField& field, Point pixel) {
  RyBarChart& chart = view_.getChart();
  close();
  if (!determineEditField(chart, field)) return;
  // The mark is set before the application is asked, so it stays even if the application refuses
  // the editor.
  field.mark();
  if (!accepts(view_.eventShowInPlaceEditor(field.describe(view_, pixel)))) return;

  // Asked a second time, because the application's handler has run since and may have changed the
  // record, its format or the flags. Nothing determined before the event may be used after it.
  const std::optional<EditedValue> value = determineEditField(chart, field);
  if (!value) return;
  if (!value->isMultiState) return begin(field);
  // A step is written at once and leaves the editor closed, so a refusal shows in the message
  // alone. Node and format are there, because a box is not reported as multi-state, and states are
  // found through the format.
  const std::optional<Text> next = getNextMultiStateValue(
      chart.getProject().getMapHandler(), *field.getNode(), *field.getRyFormat(), field.getName());
  message_ = commitFieldValue(view_, *value->record, value->field, *next).value_or(Text());
}

std::optional<ShownField> RyInPlaceEditor::findMarkedField(Fields which) const {
  RyBarChart& chart = view_.getChart();
  std::optional<ShownField> marked = ShownField::marked(chart);
  if (marked && marked->isInHiddenColumn(view_)) marked.reset();  // hidden since it was marked
  std::vector<ShownField> fields;
  if (marked) fields.push_back(*marked);
  // Behind a marked field, the others matter for datesOnly alone. As the marked one comes first, a
  // marked date wins; with a text marked, the first editable date of the last selected object is
  // taken.
  if (!marked || which == Fields::datesOnly)
    std::ranges::copy(ShownField::ofLastSelected(chart), std::back_inserter(fields));
  for (const ShownField& field : fields) {
    const std::optional<EditedValue> value = determineEditField(chart, field);
    if (!value || (which == Fields::datesOnly && value->type != DataFieldType::dateTime)) continue;
    if (which == Fields::texts && value->isMultiState) continue;
    // A field that nobody marked must be visible, and must not be one whose opening would change
    // its value.
    if (field != marked && (value->isMultiState || field.isInHiddenColumn(view_))) continue;
    return field;
  }
  return {};
}

void RyInPlaceEditor::openOnMarkedField(Fields which) {
  const std::optional<ShownField> field = findMarkedField(which);
  if (!field) return;
  // Scrolling comes first, since getMiddle measures the field where it lies afterwards.
  field->scrollIntoView(view_);
  open(*field, field->getMiddle(view_));
}

std::optional<bool> RyInPlaceEditor::takesLetters() const {
  using enum ParameterFlag;
  RyBarChart& chart = view_.getChart();
  const RyParameterData& parameters = chart.getParameterData();
  const bool isForTyping = parameters.isAnySpecialInplaceEditingFlagEnabled() &&
                           parameters.getFlag(extendedEditingBehaviour) &&
                           parameters.getFlag(functionKeyF2InvokesInplaceEditor);
  if (!isForTyping || (!ShownField::marked(chart) && !getLastSelected(chart))) return {};
  return findMarkedField(Fields::texts).has_value();
}

void RyInPlaceEditor::reopen(const ShownField& field) {
  close();
  const std::optional<EditedValue> value = determineEditField(view_.getChart(), field);
  if (!value || value->isMultiState || field.isInHiddenColumn(view_)) return;
  if (accepts(view_.eventShowInPlaceEditor(field.describe(view_, field.getMiddle(view_)))))
    begin(field);
}

void RyInPlaceEditor::changeEditField(Direction direction) {
  if (!isOpen()) return;
  std::vector<Text> names = field_->getGfFormat()->fieldNames();
  if (direction == Direction::previous) std::ranges::reverse(names);
  const auto present = std::ranges::find(names, field_->getName());
  // The present field goes to the end. With A, B, C, D and B open, the order becomes C, D, A, B,
  // and backwards A, D, C, B. So B is tried last, and begins again if no other field can be
  // edited.
  if (present != names.end()) std::ranges::rotate(names, present + 1);

  for (const Text& name : names) {
    const ShownField other = field_->withName(name);
    const std::optional<EditedValue> value = determineEditField(view_.getChart(), other);
    if (!value || value->isMultiState || other.isInHiddenColumn(view_)) continue;
    other.mark();
    other.scrollIntoView(view_);
    return begin(other);
  }
}

void RyInPlaceEditor::close() {
  field_.reset();
  message_.clear();
}

void RyInPlaceEditor::begin(const ShownField& field) {
  // This must be set before the text is read, as getCurrentFieldText looks at field_.
  field_ = field;
  openText_ = getCurrentFieldText();
}

std::optional<RyInPlaceEditor::Input> RyInPlaceEditor::getInput() const {
  const auto value = field_ ? determineEditField(view_.getChart(), *field_) : std::nullopt;
  if (!value || field_->isInHiddenColumn(view_)) return {};
  const AspectOf<FieldAttr> shown = field_->getGfFormat()->field(field_->getName());
  std::optional<std::chrono::local_seconds> date;
  if (value->record)
    date = readFieldDate(view_.getChart().getProject(), *value->record, value->field);
  // The text beside it is written in this form, so the date passes through the same form to agree
  // with it.
  if (date) date = DateReader(formOfDate()).toShownDay(*date);
  const Text text = getCurrentFieldText();
  // A text that already has a line break gets several lines even where the format has one, as a
  // single-line input could not keep the break.
  const int lines = std::max(shown.get(FieldAttr::lineCount), shown.get(FieldAttr::maxLineCount));
  return Input{.rect = field_->getRects(view_).value_or(FieldRects()).visibleField,
               .text = text,
               .dataType = value->type,
               .date = date,
               .alignment = shown.get(FieldAttr::horizontalAlignment),
               .multiline = lines > 1 || text.find(u'\n') != text.npos};
}

Text RyInPlaceEditor::formOfDate() const {
  // Needs a field that is set and has a format. The callers make sure of both by asking
  // determineEditField first.
  return formOfEditedDates(view_.getChart().getProject(), *field_->getGfFormat(),
                           field_->getName());
}

Text RyInPlaceEditor::getCurrentFieldText() const {
  const auto value = field_ ? determineEditField(view_.getChart(), *field_) : std::nullopt;
  if (!value) return {};
  if (const RyObjectContainer* const box = field_->getBox()) {
    return withLineFeeds(box->texts().getText(field_->getName()));
  }
  return readFieldText(view_.getChart().getProject(), *value->record, value->field, formOfDate());
}

bool RyInPlaceEditor::setCurrentFieldText(TextView typed, const std::optional<Text>& former) {
  // An input may send its line ends as CR LF. All the texts compared are brought to LF, or an
  // untouched text would look changed.
  const auto withPlainLineFeeds = [](TextView text) { return replaceAll(text, u"\r\n", u"\n"); };
  const Text text = withPlainLineFeeds(typed);
  const Text begun = withPlainLineFeeds(former.value_or(openText_));
  const Text present = withPlainLineFeeds(getCurrentFieldText());
  const auto value = field_ ? determineEditField(view_.getChart(), *field_) : std::nullopt;

  RyGlobalDataHolder& holder = view_.getChart().getGlobalDataHolder();

  std::optional<Text> failure;
  if (!value) {
    failure = holder.getText(RefusalText::fieldGone);
  } else if (text == begun || text == present) {
    // It may be a rounded form of what is stored.
  } else if (former && present != begun) {
    // What somebody else entered wins: with A as `former`, B stored since and C typed, C is
    // refused. Typing A again ends in the branch above and leaves B. Without `former` this
    // conflict is not looked for, and C replaces B.
    failure = formatText(holder.getText(RefusalText::changedMeanwhile), {text, present});
  } else if (RyObjectContainer* const box = field_->getBox()) {
    const RyFormat* const format = field_->getRyFormat();
    const bool isPicture =
        format && format->getFieldType(field_->getIndex()) == FormatFieldType::symbol;
    if (isPicture && !holder.isOpenToVisitors(text)) {
      failure = holder.getText(RefusalText::closedPicture);
    } else if (!changeFieldText(view_, *box, field_->getIndex(), text)) {
      failure = holder.getText(RefusalText::notAccepted);
    }
  } else {
    failure = commitFieldText(view_, *value->record, value->field, text, formOfDate());
  }
  message_ = failure.value_or(Text());
  // Read back, because the record may show the text in another form than it was typed, such as a
  // date. The next call compares with this form. After a refusal the earlier text stays in force.
  if (!failure) openText_ = getCurrentFieldText();
  return !failure;
}

}  // namespace app
