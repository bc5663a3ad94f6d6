/*
 * Moves entries of data containers between C++ values and the engine, and ties containers to the
 * objects that use them. The typed writers and readers pack a field, a code and a value into one
 * entry for `store` or `load`. Each class has its own `storeEntry` and `loadEntry`: a container
 * and an object with data pass their handle to the engine, while a carrier picks one of the
 * containers it keeps. Objects with data have a place for one container per context, below
 * `kContexts`; sharing, copying and giving up walk these contexts one by one.
 */
#include "wrapper/data.h"

#include <utility>
#include <vector>

#include "api/typed/records.h"
#include "vocabulary/grid.h"
#include "wrapper/calendars.h"
#include "wrapper/core/family.h"
#include "wrapper/project.h"

namespace wrapper {
namespace {

constexpr Family kDataContainers{.type = ObjectType::dataContainer,
                                 .create = api::createHeldContainer,
                                 .remove = ycDeleteTC,
                                 .set = ycSetTCAttr,
                                 .get = ycGetTCAttr,
                                 .counted = true,
                                 .staysWithParent = true};
constexpr Family kCarriers{};

// Filled by position, so the order must stay that of `api::entries::Value`. All four go along,
// whichever of them the entry's code is about.
api::entries::Value valueOf(const EntryToWrite& entry) {
  return {entry.value, entry.text, entry.real, entry.source};
}

// These types get their containers through `setDataContainers`, the others through a pair of
// attributes.
bool showsRecords(ObjectType type) {
  return type == ObjectType::node || type == ObjectType::link || type == ObjectType::box;
}

// Only addresses inside `entry` are handed out, so it must outlive the call that fills them.
engine::Outputs outputsTo(EntryToRead& entry) {
  return {.value = &entry.value, .text = {.whole = &entry.text}, .number = &entry.real};
}

}  // namespace

// Entries

bool GfEntries::writeEntry(int32_t field, TextView text, EntryCode code) {
  // A view without data is replaced by an empty text, so that what is stored has an address even
  // then.
  return store({.field = field, .code = code, .text = text.data() ? text : u""});
}

bool GfEntries::writeEntry(int32_t field, int32_t number, EntryCode code) {
  return store({field, code, number});
}

bool GfEntries::writeEntry(int32_t field, const GfTime* time) {
  return store({field, EntryCode::timeObject, handleOf(time)});
}

// Seconds travel as a signed number and are converted back in `readSecondsEntry`: 3000000000 goes
// in as -1294967296, and that number reads as 3000000000 again.
bool GfEntries::writeSecondsEntry(int32_t field, uint32_t seconds, EntryCode code) {
  return store({field, code, static_cast<int32_t>(seconds)});
}

bool GfEntries::writeDoubleEntry(int32_t field, double number) {
  return store({.field = field, .code = EntryCode::number, .real = number});
}

bool GfEntries::writeObjectEntry(int32_t field, const GfObject* object) {
  return store({field, EntryCode::object, handleOf(object)});
}

// The entry holds only the address of `source`, which must live until the write is over.
bool GfEntries::writeEntry(int32_t field, foundation::TextSource& source) {
  return store({.field = field, .code = EntryCode::sourceOfText, .source = &source});
}

// An empty text is an answer too; only a failed load gives nothing.
std::optional<Text> GfEntries::readEntry(int32_t field, EntryCode code) const {
  EntryToRead entry{field, code};
  return load(entry) ? std::optional(std::move(entry.text)) : std::nullopt;
}

// The handle goes in as the entry's value, since the answer is to land in the caller's object;
// what comes back here is only whether that worked.
bool GfEntries::readEntry(int32_t field, GfTime& time) const {
  EntryToRead entry{field, EntryCode::timeObject, time.getHandle()};
  return load(entry);
}

std::optional<int32_t> GfEntries::readNumberEntry(int32_t field, EntryCode code) const {
  EntryToRead entry{field, code};
  return load(entry) ? std::optional(entry.value) : std::nullopt;
}

std::optional<uint32_t> GfEntries::readSecondsEntry(int32_t field, EntryCode code) const {
  return readNumberEntry(field, code);
}

std::optional<double> GfEntries::readDoubleEntry(int32_t field) const {
  EntryToRead entry{field, EntryCode::number};
  return load(entry) ? std::optional(entry.real) : std::nullopt;
}

// A failed read counts as handle 0, so null stands for a refusal as well as for no object or one
// without a wrapper.
GfObject* GfEntries::readObjectEntry(int32_t field) const {
  return wrapperOf(readNumberEntry(field, EntryCode::object).value_or(0));
}

// Containers

GfDataContainer::GfDataContainer(GfProject& project, DataContainerKind kind)
    : Typed(kDataContainers, project, int32_t(kind)) {}
GfDataContainer::GfDataContainer(GfClient& client, Handle handle)
    : Typed(kDataContainers, client, handle, Ownership::refers) {}

int GfDataContainer::storeEntry(const EntryToWrite& entry) {
  return call(api::entries::write, getHandle(), entry.field, entry.code, valueOf(entry));
}

int GfDataContainer::loadEntry(EntryToRead& entry) const {
  // This one serves containers of every kind, and gives dates in the client's format.
  if (entry.code == EntryCode::text || entry.code == EntryCode::dateText) {
    // Both codes are asked for as plain text, so here they give the same answer.
    return call(api::entries::readAny, getHandle(), entry.field, EntryCode::text, outputsTo(entry));
  }
  return call(api::entries::read, getHandle(), entry.field, entry.code, outputsTo(entry));
}

int GfDataContainer::setAllEntries(char16_t separator, TextView text) {
  // A view need not end in a zero, hence the copy; it lives until the call returns.
  return call(ycSetAllTCEntries, getHandle(), separator, Text(text).c_str());
}

void GfDataContainer::writeEntries(std::span<const EntryToWrite> entries) {
  std::vector<api::entries::Entry> all;
  all.reserve(entries.size());
  for (const EntryToWrite& entry : entries) {
    all.push_back({entry.field, entry.code, valueOf(entry)});
  }
  // The whole batch goes over in one call, and `entryWritten` follows for each entry only after
  // that.
  call(api::entries::writeAll, getHandle(), all);
  for (const EntryToWrite& entry : entries) entryWritten(entry.field);
}

void GfDataContainer::setNumber(uint64_t number) {
  call(api::entries::setNumber, getHandle(), number);
}

int32_t GfDataContainer::getNoOfEntries() const {
  int32_t count = 0;
  call(ycGetTCNoOfEntries, getHandle(), &count);
  return count;
}

bool GfDataContainer::areAllEntriesEqual(const GfDataContainer* other) {
  // Without an object to compare with, the answer is false and `comparedWith` is left alone.
  if (handleOf(other) == 0 || set(DataContainerAttr::comparedWith, other) != Result::ok)
    return false;
  // Must be read while `comparedWith` is still set, as it tells of that container.
  const bool differs = get(DataContainerAttr::differs);
  set(DataContainerAttr::comparedWith, nullptr);
  return !differs;
}

// Narrows the comparison to one field and leaves the rest to `areAllEntriesEqual`. The setting
// stays in the container, so it goes back to all entries whatever the answer was; later
// comparisons would otherwise look at this field alone.
bool GfDataContainer::isEntryEqual(const GfDataContainer* other, int32_t field) {
  constexpr int32_t kAllEntries = -1;
  set(DataContainerAttr::comparedEntry, field);
  const bool equal = areAllEntriesEqual(other);
  set(DataContainerAttr::comparedEntry, kAllEntries);
  return equal;
}

// Objects with data

int GfDCUser::storeEntry(const EntryToWrite& entry) {
  return call(api::entries::writeOf, getHandle(), entry.field, entry.code, valueOf(entry));
}

int GfDCUser::loadEntry(EntryToRead& entry) const {
  const EntryCode code = entry.code == EntryCode::dateText ? EntryCode::text : entry.code;
  return call(api::entries::readOf, getHandle(), entry.field, code, outputsTo(entry));
}

void GfDCUser::setContextYcDCIndex(int context) {
  // A context that is in place stays: another one is ignored until `kNoContext` has cleared it.
  if (ownContexts_[0] == kNoContext || context == kNoContext) {
    ownContexts_[0] = static_cast<int16_t>(context);
  }
}

bool GfDCUser::isOwn(int context) const {
  return context == ownContexts_[0] || context == ownContexts_[1];
}

int GfDCUser::setDataContainer(GfDataContainer* container, int context) {
  // A negative context means the first one, here and in `getDataContainer`.
  context = std::max(context, 0);
  if (context >= kContexts) return Result::outOfRange;
  if (showsRecords(getObjectType())) return setDataContainers({{context, container}});
  if (getClient()) getClient()->noteContext(context);
  const auto change = [this](int32_t attribute, int32_t value) {
    Access access{.id = attribute, .value = value};
    return write(access);
  };
  // `data` goes to the context that `dataIndex` names, so the index comes first. For context 2 the
  // writes are index 2, the handle, index 0; the last one keeps later uses of `data` from landing
  // in context 2. Only the result of the middle write is answered.
  change(GridAndLineAttr::dataIndex, context);
  const int result = change(GridAndLineAttr::data, handleOf(container));
  change(GridAndLineAttr::dataIndex, 0);
  return result;
}

int GfDCUser::setDataContainers(std::initializer_list<ContainerInContext> containers) {
  std::array<api::entries::ContainerAt, kContexts> all;
  auto end = all.begin();
  for (const auto& [context, container] : containers) {
    if (getClient()) getClient()->noteContext(context);
    *end++ = {context, handleOf(container)};
  }
  return call(api::entries::setContainers, getHandle(), std::span(all.begin(), end));
}

GfDataContainer* GfDCUser::getDataContainer(int context) const {
  if (context >= kContexts) return nullptr;
  // Stays 0 when the call fails, which leads to null below.
  Handle container = 0;
  call(api::entries::getContainer, getHandle(), std::max(context, 0), &container);
  return wrapperOf<GfDataContainer>(container);
}

// Leaves the object's own contexts alone and answers whether there was a container to give up.
bool GfDCUser::giveUpContainer(int context, bool deletes) {
  GfDataContainer* const container = isOwn(context) ? nullptr : getDataContainer(context);
  if (!container) return false;
  // Comes before the deletion, because the engine may refuse to delete what is still in use.
  setDataContainer(nullptr, context);
  if (deletes) delete container;
  return true;
}

bool GfDCUser::copyDataContainer(const GfDCUser& other, int context, Missing missing) {
  GfDataContainer* const source = other.getDataContainer(context);
  if (!source) {
    // A context that is empty in `other` becomes empty here too, and its container is deleted.
    giveUpContainer(context, true);
    return false;
  }
  // Null if the source has no parent or one that is not a project; then no container is made.
  auto* const project = dynamic_cast<GfProject*>(source->getParent());
  if (project && missing == Missing::create && !getDataContainer(context)) {
    auto made = std::make_unique<GfSetDataContainer>(*project);
    // Until the object has accepted the new container, `made` would delete it on leaving.
    // Afterwards the wrapper lives on and is found again through its handle.
    if (setDataContainer(made.get(), context) == Result::ok) made.release();
  }
  GfDataContainer* const target = getDataContainer(context);
  if (!target || !getClient()) return false;
  if (GfSystem(*getClient()).copyObjectAttr(*source, *target) != Result::ok) return false;
  // Reached only after a successful copy; a failure leaves the attribute as it was.
  source->set(DataContainerAttr::changed, 0);
  return true;
}

// Without a client this is -1, so that the loops over contexts do not run at all.
int GfDCUser::lastContext() const { return getClient() ? getClient()->getHighestContext() : -1; }

// Both objects then use the same containers, so an entry changed through one shows in the other.
// With sources in contexts 0 and 2 and a last context of 2, context 1 is emptied without deleting
// its container, and the answer is 2.
int GfDCUser::shareDataContainers(const GfDCUser& other) {
  int count = 0;
  for (int context = 0, last = lastContext(); context <= last; ++context) {
    GfDataContainer* const source = other.getDataContainer(context);
    if (!source) {
      giveUpContainer(context, false);
    } else if (setDataContainer(source, context) == Result::ok) {
      ++count;
    }
  }
  return count;
}

int GfDCUser::copyDataContainers(const GfDCUser& other) {
  int count = 0;
  for (int context = 0, last = lastContext(); context <= last; ++context) {
    // Adds 1 for each copy that worked. Unlike sharing, this deletes the container of a context
    // that `other` has empty.
    count += copyDataContainer(other, context, Missing::create);
  }
  return count;
}

int GfDCUser::deleteDataContainers() { return giveUpContainers(true); }
int GfDCUser::releaseDataContainers() { return giveUpContainers(false); }

int GfDCUser::giveUpContainers(bool deletes) {
  int count = 0;
  for (int context = 0, last = lastContext(); context <= last; ++context) {
    count += giveUpContainer(context, deletes);
  }
  return count;
}

// Carriers

GfDCCarrier::GfDCCarrier(GfProject& project) : GfDCUser(kCarriers, project) {}

// Nothing goes to the engine: the carrier notes the container itself. A negative context is
// refused here, not taken as 0.
int GfDCCarrier::setDataContainer(GfDataContainer* container, int context) {
  if (context < 0 || context >= kContexts) return Result::outOfRange;
  if (getClient()) getClient()->noteContext(context);
  const auto place = static_cast<std::size_t>(context);
  // Grows only as far as needed: context 3 in an empty list makes four places, the first three of
  // them null.
  if (place >= containers_.size()) containers_.resize(place + 1);
  containers_[place] = container;
  return Result::ok;
}

GfDataContainer* GfDCCarrier::getDataContainer(int context) const {
  return context >= 0 && context < std::ssize(containers_)
             ? containers_[static_cast<std::size_t>(context)]
             : nullptr;
}

int GfDCCarrier::storeEntry(const EntryToWrite& entry) {
  // The field number carries the context as well. The container gets the plain field, in a copy
  // because the caller's entry is constant.
  const auto [field, context] = decryptGxDCEntry(entry.field);
  GfEntries* const container = getDataContainer(context);
  EntryToWrite own = entry;
  own.field = field;
  return container ? container->storeEntry(own) : Result::noDataContainer;
}

int GfDCCarrier::loadEntry(EntryToRead& entry) const {
  const auto [field, context] = decryptGxDCEntry(entry.field);
  const GfEntries* const container = getDataContainer(context);
  // Changes the caller's entry: it holds the plain field afterwards, so the full number must be
  // set again before another read through the carrier.
  entry.field = field;
  return container ? container->loadEntry(entry) : Result::noDataContainer;
}

}  // namespace wrapper
