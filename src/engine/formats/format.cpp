/*
 * Keeps a format's tree of leaves, its definition text and its look in step, and lays the tree
 * out. A new tree goes through setTree, which renews the raw pointers to the frame and the leaves
 * and hands the frame style on. Changes that take room end in requestRelayout, which only sets a
 * flag while the layout is suspended; otherwise the tree is measured, placed inside the margins,
 * and the instances are renewed. Measuring comes first, because placing adds to the size just
 * found.
 */
#include "engine/formats/format.h"

#include <algorithm>

#include "engine/core/chart/chart.h"
#include "engine/core/handles.h"
#include "engine/formats/fields/symbol_field.h"
#include "engine/formats/fields/text_field.h"
#include "engine/formats/format_user.h"
#include "engine/formats/layout_definition.h"
#include "engine/formats/shapes/shape.h"
#include "engine/formats/shared_format.h"
#include "foundation/core/guards.h"

namespace engine {
namespace {

// The cast holds only as long as filler is the one kind that is not a YcFmtField.
YcFmtField* asField(YcFmtLeaf* leaf) {
  return leaf && leaf->getKind() != FieldKind::filler ? static_cast<YcFmtField*>(leaf) : nullptr;
}

template <class Condition>
bool anyField(const YcFormat& format, Condition condition) {
  return std::ranges::any_of(format.getFieldList(), [&](YcFmtLeaf* leaf) {
    return asField(leaf) && condition(*asField(leaf));
  });
}

template <class Condition>
bool anyText(const YcFormat& format, Condition condition) {
  return std::ranges::any_of(format.getFieldList(), [&](YcFmtLeaf* leaf) {
    return asText(leaf) && condition(*asText(leaf));
  });
}

// The width that is asked for, which texts and symbols both have.
int32_t* askedWidthOf(YcFmtLeaf& leaf) {
  if (YcTextField* const text = asText(&leaf)) return &text->fieldWidth;
  auto* const symbol = dynamic_cast<YcSymbolField*>(&leaf);
  // For a leaf that is neither, null tells changeFieldType to copy no width.
  return symbol ? &symbol->graphicsWidth : nullptr;
}

std::u16string_view nameOfLeaf(const YcFmtLeaf* leaf) { return leaf->getName(); }

}  // namespace

YcFormat::YcFormat(KlSystem* system) : KlRObj(system), layoutDef_(make<KlString>()) {}

// The loop ends only because leaveFormat takes the user out of users_, so it asks for the front
// anew each time. The tree may be held elsewhere for longer and must not keep a pointer to this
// format.
YcFormat::~YcFormat() noexcept {
  while (!users_.empty()) users_.front()->leaveFormat();
  if (template_) template_->loseFormat(*this);
  if (instance_) instance_->loseFormat(*this);
  if (root_) root_->setFormat(nullptr);
}

// Goes through the shared format, so an instance answers with the chart of the format that it was
// made from.
YcChart* YcFormat::getChart() const {
  return ownerOf<YcChart>(*const_cast<YcFormat*>(this)->getSharedFormat());
}

// The tree

int YcFormat::setLayoutDef(std::u16string_view definition) {
  const std::u16string normalized = normalizeLayoutDef(definition);
  const LayoutTree tree = buildLayoutTree(normalized, getKind() == FormatKind::box);
  // After a failure the old text must not stay, as there is no tree that belongs to it.
  layoutDef_ = make<KlString>(std::u16string_view(tree.root ? normalized : normalizeLayoutDef({})));
  // Only these four go back to their defaults; the pile depth, for one, survives. It has to happen
  // before setTree, which hands the style to the new frame and leaves.
  const FrameStyle fresh;
  frameStyle_.effect3D = fresh.effect3D;
  frameStyle_.innerFrame = fresh.innerFrame;
  frameStyle_.pileOffset = fresh.pileOffset;
  frameStyle_.shadowForm = fresh.shadowForm;
  setTree(tree.root);
  treeChanged();
  requestRelayout();
  return tree.result;
}

int YcFormat::rebuild(std::u16string_view definition, YcFmtLeaf* added) {
  const LayoutTree tree = buildLayoutTree(definition, getKind() == FormatKind::box);
  if (!tree.root) return Result::badLayoutDefinition;
  // getLeaf still searches the old tree here, since setTree renews the lists only afterwards. A
  // leaf passed as `added` wins over an old one of the same name.
  for (YcFmtLeaf* const fresh : leavesOf(*tree.root)) {
    YcFmtLeaf* const kept =
        added && added->getName() == fresh->getName() ? added : getLeaf(fresh->getName());
    if (kept) fresh->getParent()->replace(*fresh, kept);
  }
  layoutDef_ = make<KlString>(definition);
  setTree(tree.root);
  treeChanged();
  requestRelayout();
  return Result::ok;
}

void YcFormat::setTree(Ref<YcFmtContainer> root) {
  // The old tree is released first: after rebuild both trees may share leaves, and those must end
  // up with this format, not with null.
  if (root_) root_->setFormat(nullptr);
  root_ = std::move(root);
  frame_ = nullptr;
  // Comes before the return, so that without a tree the lists are emptied, and before
  // applyFrameStyle, which walks them.
  listLeaves();
  if (!root_) return;

  root_->setFormat(this);
  forEachPartition(*root_, [this](YcFmtPartition& partition) {
    if (partition.isA() == YcFramePartition::classId) {
      frame_ = static_cast<YcFramePartition*>(&partition);
    }
  });
  if (frame_ && getKind() == FormatKind::layer) frame_->drawShape = false;
  applyFrameStyle();
}

void YcFormat::listLeaves() {
  leaves_ = root_ ? leavesOf(*root_) : std::vector<YcFmtLeaf*>();
  leavesByName_ = leaves_;
  // Stable, so of several leaves with the same name getLeaf finds the first in tree order.
  std::ranges::stable_sort(leavesByName_, {}, nameOfLeaf);
}

YcFmtLeaf* YcFormat::getLeaf(std::u16string_view name) const {
  const auto found = std::ranges::lower_bound(leavesByName_, name, {}, nameOfLeaf);
  return found != leavesByName_.end() && nameOfLeaf(*found) == name ? *found : nullptr;
}

YcFmtField* YcFormat::getField(std::u16string_view name) const { return asField(getLeaf(name)); }

YcFmtField* YcFormat::identifyField(const RectWd& rect) const {
  return root_ ? asField(root_->identify(rect)) : nullptr;
}

YcFmtLeaf* YcFormat::getFirstField() {
  cursor_ = 0;
  return leaves_.empty() ? nullptr : leaves_.front();
}

// The cursor belongs to the format, so two walks at the same time disturb each other. At the end
// it stays where it is, and further calls give null again.
YcFmtLeaf* YcFormat::getNextField() {
  return cursor_ + 1 < leaves_.size() ? leaves_[++cursor_] : nullptr;
}

void YcFormat::changeFieldType(YcFmtLeaf& leaf, FieldKind kind) {
  // Keeps the leaf alive while its parent lets go of it.
  const Ref<YcFmtLeaf> old = &leaf;
  const Ref<YcFmtLeaf> fresh = newField(kind, old->getName());
  fresh->setFormat(this);
  old->copyAttributesTo(*fresh);
  if (askedWidthOf(*old) && askedWidthOf(*fresh)) *askedWidthOf(*fresh) = *askedWidthOf(*old);
  // Text and tree are changed side by side without parsing again, so the other leaves keep their
  // settings.
  layoutDef_ =
      make<KlString>(std::u16string_view(withFieldSigil(*layoutDef_, old->getName(), kind)));
  old->getParent()->replace(*old, fresh);
  listLeaves();
  treeChanged();
  requestRelayout();
}

void YcFormat::setAllSeparationLines(bool on) {
  layoutDef_ = make<KlString>(std::u16string_view(withSeparationLines(*layoutDef_, on)));
  if (leaves_.empty()) return;
  forEachPartition(*root_, [on](YcFmtPartition& partition) { partition.separationLine = on; });
  // Nothing follows the root or the last leaf that a line could separate them from. That there are
  // leaves also means that there is a root.
  root_->separationLine = leaves_.back()->separationLine = false;
  requestRelayout();
}

bool YcFormat::hasContentDrivenFields() const {
  return anyField(*this, [](const YcFmtField& field) { return field.isContentDriven(); });
}

bool YcFormat::hasCollapseFields() const {
  return anyField(*this, [](const YcFmtField& field) { return field.hierarchy.showsTree; });
}

bool YcFormat::hasOverflowingTextField() const {
  return anyText(*this,
                 [](const YcTextField& text) { return text.overflowMode != TextOverflow::none; });
}

bool YcFormat::hasFlexibleFields() const {
  return anyText(*this, [](const YcTextField& text) { return text.isFlexible(); });
}

bool YcFormat::hasChartTextEntries() const {
  return anyText(*this, [](const YcTextField& text) { return text.chartTextEntry >= 0; });
}

void YcFormat::forwardRecord(const DataRecord* record, YcGraphObject* object, int32_t stamp) const {
  for (YcFmtLeaf* const leaf : leaves_) {
    const YcTextField* const text = asText(leaf);
    if (!text || text->chartTextEntry < 0 || !getChart()) continue;
    // The text is handed over at once, because the next getText may overwrite it.
    getChart()->setTargetText(text->chartTextEntry, text->getText(record, object), stamp);
  }
}

// Frame and margins

void YcFormat::applyFrameStyle() {
  for (YcFmtLeaf* const leaf : leaves_) leaf->effect3D = frameStyle_.effect3D;
  if (!frame_) return;
  // The type comes first, so that the style goes into the shape that the frame then has.
  if (frame_->getShapeType() != shapeType_) frame_->setShapeType(shapeType_);
  frame_->getShape().style = frameStyle_;
}

void YcFormat::setShapeType(FrameShape type) {
  if (type == shapeType_) return;
  createFrameShape(type);  // fails before anything has changed
  // Has to be set before setFrameStyle, which passes it on to the frame.
  shapeType_ = type;
  FrameStyle style = frameStyle_;
  style.pileOffset = FrameStyle::defaultPileOffset;
  style.shadowForm = ShadowForm::asFrame;
  setFrameStyle(style);
}

void YcFormat::setFrameStyle(const FrameStyle& style) {
  frameStyle_ = style;
  applyFrameStyle();
  requestRelayout();
}

void YcFormat::setPileDepth(int depth) {
  if (depth == frameStyle_.pileDepth) return;
  FrameStyle style = frameStyle_;
  style.pileDepth = static_cast<int16_t>(depth);
  setFrameStyle(style);
}

void YcFormat::setEffect3D(Effect3D effect) {
  frameStyle_.effect3D = effect;
  applyFrameStyle();
}

Sides<int32_t> YcFormat::getMargins() const {
  constexpr int32_t besideLabel = 100;
  Sides<int32_t> margins = margins_;
  if (frame_ && frameStyle_.labelled == 1) {
    const SizeWd label = frameStyle_.getLabelExtent();
    // A margin that is already as wide as the label stays as it is: for a label of 800, 700
    // becomes 900, but 800 remains 800.
    if (margins.left < label.width) margins.left = label.width + besideLabel;
    margins.bottom = std::max(margins.bottom, label.height);
  }
  return margins;
}

void YcFormat::setMargins(const Sides<int32_t>& margins) {
  // Only the client's own values are stored. The room for a label is added on reading and goes
  // away with the label.
  for (const Side side : allSides) margins_[side] = boundedLength(margins[side]);
  requestRelayout();
}

int32_t YcFormat::getTotalWidth() const {
  return getLeftMargin() + innerSize_.width + margins_.right;
}

int32_t YcFormat::getTotalHeight() const {
  return margins_.top + innerSize_.height + getBottomMargin();
}

PointWd YcFormat::getFramePosition() const { return frame_ ? frame_->position : PointWd{}; }

// Layout

void YcFormat::requestRelayout() {
  // Also clears a mark left by markForRelayout once the layout is really done.
  relayoutPending_ = isLayoutSuspended();
  if (relayoutPending_) return;
  relayout(0, 0);
  renewInstances();
}

void YcFormat::suspendLayout() {
  // Stops at the largest value, since wrapping round to 0 would end the suspension.
  if (suspendCount_ < UINT8_MAX) ++suspendCount_;
}

void YcFormat::resumeLayout() {
  // Only the call that brings the count to 0 lays out, and only if something asked for it; a
  // surplus call does nothing.
  if (suspendCount_ > 0 && --suspendCount_ == 0 && relayoutPending_) requestRelayout();
}

SizeWd YcFormat::measureTree() {
  if (leaves_.empty()) return {};
  root_->calcMinimalExt();
  return root_->size;
}

void YcFormat::placeTree(PointWd corner, SizeWd extra) {
  // Cleared first, so that a tree without leaves does not keep the size of an earlier one.
  innerSize_ = {};
  if (leaves_.empty()) return;
  root_->adjustExtension(corner, {boundedLength(extra.width), boundedLength(extra.height)});
  innerSize_ = root_->size;
}

void YcFormat::relayout(int32_t, int32_t) {
  measureTree();
  placeTree({getLeftMargin(), margins_.top}, {});
}

bool YcFormat::updateContentDrivenWidths(const DataRecord* record, YcGraphObject* object) {
  if (!hasContentDrivenFields()) return false;
  for (YcFmtLeaf* const leaf : leaves_) {
    YcFmtField* const field = asField(leaf);
    if (field && field->isContentDriven()) field->updateContentWidth(record, object);
  }
  // Called directly and not by requestRelayout: this fits the format to one object and leaves the
  // instances alone. The widths must be known by now, as measuring reads them.
  relayout(0, 0);
  return true;
}

// Copies

void YcFormat::copyTo(YcFormat& target) const {
  // Setting its own definition again would make all fields anew and lose their attributes.
  if (&target == this) return;
  {
    // Inside this block the setters only mark the target, so the one layout is done by the last
    // line. If the caller had suspended the target itself, it stays suspended.
    const Restore meanwhile(target.suspendCount_, 1);
    target.shapeType_ = shapeType_;
    target.setLayoutDef(*layoutDef_);
    // Must follow setLayoutDef, which resets a part of the frame style.
    target.setFrameStyle(frameStyle_);
    // The same definition gives the leaves in the same order, so they are paired by position. The
    // smaller count guards against a target whose tree could not be built.
    for (std::size_t i = 0; i < std::min(leaves_.size(), target.leaves_.size()); ++i) {
      leaves_[i]->copyAttributesTo(*target.leaves_[i]);
      target.leaves_[i]->separationLine = leaves_[i]->separationLine;
    }
  }
  target.margins_ = margins_;
  target.portsAtFrame = portsAtFrame;
  target.noFieldPorts = noFieldPorts;
  target.markType = markType;
  target.requestRelayout();
}

Ref<YcFormat> YcFormat::createCopy() const {
  Ref<YcFormat> copy = newOfSameKind();
  copyTo(*copy);
  return copy;
}

// YcBoxFormat

int32_t YcBoxFormat::getOuterWidth() const {
  // Reads the natural size and not the inner one, which includes what the box has grown.
  return getLeftMargin() + naturalSize_.width + getRightMargin();
}

int32_t YcBoxFormat::getOuterHeight() const {
  return getTopMargin() + naturalSize_.height + getBottomMargin();
}

void YcBoxFormat::relayout(int32_t width, int32_t height) {
  // Stored before the outer sizes are asked for below, since they are computed from it.
  naturalSize_ = measureTree();
  const auto beyond = [](int64_t wanted, int32_t needed) {
    // A box that needs 500 gets 300 more when 800 is wanted, and nothing when 400 is. The bound at
    // 0 keeps a wanted size of 0 from asking for growth even if margins make the need negative.
    return wanted > std::max(needed, 0) ? limited(wanted - needed) : 0;
  };
  placeTree({getLeftMargin(), getTopMargin()},
            {beyond(width, getOuterWidth()), beyond(height, getOuterHeight())});
}

}  // namespace engine
