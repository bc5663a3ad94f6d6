/*
 * Gives objects that share a format copies of it with as many lines as their data needs. A
 * FormatUser joins the users of the shared format, watches the record entries behind the flexible
 * fields and, on each change, asks the template for the copy with fitting line counts. The
 * template finds copies by these counts without holding them, so a copy lasts only as long as
 * something else refers to it. A changed format drops its known copies and sends its users through
 * the same path again.
 */
#include "engine/formats/shared_format.h"

#include "engine/core/chart/chart.h"
#include "engine/core/chart/suspension.h"
#include "engine/formats/fields/text_field.h"
#include "engine/formats/format_user.h"
#include "engine/formats/stored_values.h"
#include "engine/formats/table_format.h"
#include "engine/graph/graph_object.h"
#include "foundation/collections/dictionary.h"

namespace engine {
namespace {

// The order of the field list is the key to everything here: counts are matched to fields by
// position, both in the map and when a copy is set up.
std::vector<YcTextField*> flexibleFieldsOf(const YcFormat& format) {
  std::vector<YcTextField*> fields;
  for (YcFmtLeaf* const leaf : format.getFieldList()) {
    if (asText(leaf) && asText(leaf)->isFlexible()) fields.push_back(asText(leaf));
  }
  return fields;
}

LineCounts lineCountsOf(const YcFormat& format) {
  LineCounts counts;
  for (const YcTextField* const field : flexibleFieldsOf(format)) {
    counts.push_back(field->getLineCount());
  }
  return counts;
}

// The fields of a table row are as wide as the object's columns.
void fitToColumns(YcFormat& format, const YcGraphObject* object) {
  // The cast below depends on the check of the kind.
  if (format.getKind() != FormatKind::table || !object || !object->getColumn()) return;
  static_cast<YcTableFormat&>(format).adjustToBand(*object->getColumn());
}

// Instances are renewed when that ends.
bool areFormatsSuspended(const YcFormat& format) {
  const YcChart* const chart = format.getChart();
  return chart && chart->isSuspended(Updates::formatRelayout);
}

}  // namespace

// YcFormat

YcFormat* YcFormat::getSharedFormat() {
  // An instance whose shared format is gone stands for itself, as does a plain format.
  YcFormat* const shared = instance_ ? instance_->getSharedFormat() : nullptr;
  return shared ? shared : this;
}

// A count starts at 1, and the table of its owner holds it.
bool YcFormat::isUsed() const { return referenceCount() > 2 || !users_.empty(); }

std::vector<Ref<YcFormat>> YcFormat::collectInstanceFormats() const {
  return template_ ? template_->getInstances() : std::vector<Ref<YcFormat>>{};
}

YcFormatTemplate& YcFormat::ensureTemplate() {
  if (!template_) {
    template_ = make<YcFormatTemplate>();
    // The template keeps only a plain pointer back, so the two do not hold each other.
    template_->takeFormat(*this);
  }
  return *template_;
}

void YcFormat::renewInstances() {
  if (users_.empty() || isInstance()) return;
  const bool hasInstances = template_ && template_->isInUse();
  // A format that has lost its flexible fields but still has instances goes on, so that its users
  // return to the shared format.
  if (!hasInstances && !hasFlexibleFields()) return;
  // Has to come before the test for suspension; otherwise copies of the old layout could still be
  // found afterwards.
  if (template_) template_->forgetInstances();
  if (areFormatsSuspended(*this)) return;

  const Ref<YcFormat> self = this;  // its users may have been its last holders
  // Works on a copy of the list, since followFormat may take users out of it or add them.
  const auto tellUsers = [users = std::vector(users_.begin(), users_.end())] {
    for (FormatUser* const user : users) user->followFormat();
  };
  if (!getChart()) return tellUsers();
  // Holds back the layout until all users have been told, so that many new formats cost one
  // layout.
  const SuspendUpdates oneLayout(*getChart(), Updates::layout);
  tellUsers();
}

// YcFormatTemplate

bool YcFormatTemplate::takeFormat(YcFormat& format) {
  if (format_) return false;
  format_ = &format;
  return true;
}

void YcFormatTemplate::loseFormat(const YcFormat& format) {
  if (format_ == &format) format_ = nullptr;
}

Ref<YcFormat> YcFormatTemplate::instanceFor(const DataRecord* record, YcGraphObject* object) {
  // Line counts depend on the field widths, so the columns have to be applied before counting.
  fitToColumns(*format_, object);
  LineCounts counts;
  for (const YcTextField* const field : flexibleFieldsOf(*format_)) {
    counts.push_back(field->calcLineCount(record, object));
  }
  // Two objects that both need, say, 2 and 1 lines get the same copy.
  if (const auto found = instances_.find(counts); found != instances_.end()) return found->second;

  Ref<YcFormat> copy = format_->createCopy();
  auto count = counts.begin();
  // The copy lists its flexible fields in the same order as the original, so the counts can be
  // dealt out in step.
  for (YcTextField* const field : flexibleFieldsOf(*copy)) field->chooseLineCount(*count++);
  copy->instance_ = make<YcFormatInstance>(this);
  // Comes after the line counts are chosen, because enter reads them from the fields to form the
  // key.
  copy->instance_->enter(*copy);
  copy->relayout(0, 0);
  // The relayout gave the fields of a table their own widths, so the columns are applied once
  // more.
  fitToColumns(*copy, object);
  return copy;
}

std::vector<Ref<YcFormat>> YcFormatTemplate::getInstances() const {
  std::vector<Ref<YcFormat>> formats;
  for (const auto& [counts, format] : instances_) formats.emplace_back(format);
  return formats;
}

// Users, flexible fields and instances all find their way here again after loading.
void YcFormatTemplate::fields(Fields& f) {
  unusedObject(f);
  unusedObject(f);
  // An empty dictionary is written, and a loaded one is dropped when this function ends.
  Ref<KlObject> instances = make<KlObjectKeyDictionary>();
  f.ref(instances);
}

// YcFormatInstance

void YcFormatInstance::enter(YcFormat& format) {
  // Kept for loseFormat, which needs the key under which the format was entered even if its fields
  // change later.
  counts_ = lineCountsOf(format);
  if (template_) template_->instances_.try_emplace(counts_, &format);
}

void YcFormatInstance::loseFormat(const YcFormat& format) {
  if (!template_) return;
  auto& instances = template_->instances_;
  const auto found = instances.find(counts_);
  // After forgetInstances a newer copy may stand under the same counts, and that entry has to
  // stay.
  if (found != instances.end() && found->second == &format) instances.erase(found);
}

// Its functor and the records that this watches are those of its users.
void YcFormatInstance::fields(Fields& f) {
  f.ref(template_);
  unusedObject(f);
  unusedObject(f);
}

// YcFormatDCChangeFunctor

void YcFormatDCChangeFunctor::watch(Entries entries) {
  // The same entries again cost no new registration.
  if (entries == entries_) return;
  for (const auto& [container, index] : entries_) container->unregisterChangeFunctor(*this);
  entries_ = std::move(entries);
  for (const auto& [container, index] : entries_) container->registerChangeFunctor(index, *this);
}

void YcFormatDCChangeFunctor::entryChanged(YcDataContainer&, int) { user_->evaluate(); }

void YcFormatDCChangeFunctor::containerDeleted(YcDataContainer& container) {
  // Forgets the container without unregistering, so that a later watch does not call one that is
  // gone.
  std::erase_if(entries_, [&](const auto& entry) { return entry.first == &container; });
}

void YcFormatDCChangeFunctor::fields(Fields& f) { unusedObject(f); }

// FormatUser

struct FormatUser::Use {
  explicit Use(FormatUser& user) : watcher(make<YcFormatDCChangeFunctor>(&user)) {}

  YcFormat* shared = nullptr;  // whose users it is among
  // A list iterator stays valid while others come and go, so leaving needs no search. It counts
  // only while shared is set.
  std::list<FormatUser*>::iterator place;
  const Ref<YcFormatDCChangeFunctor> watcher;
};

FormatUser::FormatUser() = default;

// Defined here because Use is complete only in this file.
FormatUser::~FormatUser() { leaveFormat(); }

void FormatUser::followFormat() {
  joinFormat();
  evaluate();
}

void FormatUser::joinFormat() {
  YcFormat* const format = currentFormat();
  YcFormat* const shared = format ? format->getSharedFormat() : nullptr;
  if (!shared) return leaveFormat();
  if (!use_) use_ = std::make_unique<Use>(*this);
  // With an unchanged format the user keeps its place, but the entries are still renewed, as the
  // record may be another one.
  if (shared != use_->shared) {
    leaveFormat();
    use_->place = shared->users_.insert(shared->users_.end(), this);
    use_->shared = shared;
  }
  watchRecord();
}

void FormatUser::leaveFormat() {
  if (!use_) return;
  use_->watcher->watch({});
  if (use_->shared) std::exchange(use_->shared, nullptr)->users_.erase(use_->place);
}

void FormatUser::watchRecord() {
  YcFormatDCChangeFunctor::Entries entries;
  // An instance without a shared format keeps its line counts, so nothing is watched for it.
  if (!use_->shared->isInstance()) {
    for (const YcTextField* const field : flexibleFieldsOf(*use_->shared)) {
      auto* const container = dynamic_cast<YcStoredDC*>(field->getDataContainer(shownRecord()));
      if (container) entries.emplace_back(container, DataField(field->dataField).entry);
    }
  }
  use_->watcher->watch(std::move(entries));
}

void FormatUser::evaluate() {
  // Held until the end, because taking another format may release the last other reference.
  const Ref<YcFormat> shared = use_ ? use_->shared : nullptr;
  if (!shared || shared->isInstance()) return;
  const bool flexible = shared->hasFlexibleFields();
  // While suspended nothing is chosen; renewInstances leaves the users alone then too.
  if ((!flexible && currentFormat() == shared) || areFormatsSuspended(*shared)) return;

  const Ref<YcFormat> fitting =
      flexible ? shared->ensureTemplate().instanceFor(shownRecord(), drawnObject()) : shared;
  // A change of data that leaves the line counts as they are ends here without effect.
  if (fitting != currentFormat()) takeInstance(*fitting);
}

// Old formats

// Its users, the names of its flexible fields, and its copies.
void YcNodeFormatOriginal::fields(Fields& f) {
  YcNodeFormat::fields(f);
  // Only old files contain these objects; saving writes none of them.
  if (!f.loading()) return;
  for (int object = 0; object < 3; ++object) unusedObject(f);
}

// Its original, its functor and the records that this watches.
void YcNodeFormatCopy::fields(Fields& f) {
  YcNodeFormat::fields(f);
  if (!f.loading()) return;
  Ref<YcFormat> original;
  f.ref(original);
  unusedObject(f);
  unusedObject(f);
  // Without a usable original the copy simply stays a plain node format.
  if (!original || original == this) return;
  // Waits until everything is read, since the original may not be complete yet. The reference in
  // the closure keeps it until then.
  f.archive().whenLoaded(
      [this, original] { instance_ = make<YcFormatInstance>(&original->ensureTemplate()); });
}

}  // namespace engine
