/*
 * Creates data containers, gives access to their attributes and carries entries in and out as
 * texts, numbers, times or objects. An entry is reached either by container handle and index, or
 * by an object and a field number that placeOfField turns into a container and an index. Both ways
 * meet in writeEntry and readEntry, which switch on an EntryCode to pick the conversion and the
 * part of the value or outputs that counts. The exported entry functions pack their arguments into
 * these structures and pass them to the functions in `entries`, which C++ callers can use
 * directly.
 */
#include "api/commands/object_kind.h"
#include "api/commands/shown_calls.h"
#include "api/typed/records.h"
#include "canvas/pictures/free_object.h"
#include "engine/core/data/data_record.h"
#include "engine/core/data/supplied_data.h"
#include "engine/core/project/project.h"
#include "engine/core/project/project_item.h"
#include "engine/core/project/project_link.h"
#include "engine/core/project/project_node.h"
#include "engine/formats/highlight.h"
#include "engine/raster/areas/box.h"
#include "vocabulary/node.h"

namespace api {
namespace {

Ref<KlObject> makeDataContainer(YcClient& client, KlObject& parent, int32_t kind) {
  // Called only for its check: a parent that is not a project is refused, and the result is not
  // needed.
  objectAs<YcProject>(parent);
  switch (DataContainerKind{kind}) {
    case DataContainerKind::stored:
      return make<YcStoredDC>(&client.system());
    case DataContainerKind::suppliedByEntry:
      return make<YcSuSiDC>(&client.system());
    case DataContainerKind::suppliedByRecord:
      return make<YcSuCoDC>(&client.system());
  }
  // A kind that no case names yields no object; createError below supplies the result for that.
  return nullptr;
}

constexpr ObjectKind kDataContainerKind{
    .make = makeDataContainer,
    .includes = is<YcDataContainer>,
    .createError = Result::unknownDataContainerKind,
    .kindOf =
        [](const KlObject& container) {
          // The cast is unchecked, so this may only be given objects that `includes` accepts.
          return static_cast<int32_t>(static_cast<const YcDataContainer&>(container).getKind());
        },
};

// Only stored containers can count the uses of highlights. Setting that on another kind does
// nothing and still answers ok, and of the values only 1 switches it on. Reading `differs` runs
// compareDC at that moment instead of returning a kept value.
constexpr AttributeRows kDataContainerRows = attributes({
    gets<&YcDataContainer::getKind>(DataContainerAttr::kind),
    sets(DataContainerAttr::countsHighlightUses,
         [](YcStoredDC& container, int on) { container.setCountsHighlightUses(on == 1); })
        .otherClassIs(Result::ok),
    value<&YcDataContainer::setComparedWith, &YcDataContainer::getComparedWith>(
        DataContainerAttr::comparedWith),
    value<&YcDataContainer::comparedEntry>(DataContainerAttr::comparedEntry),
    gets<&YcDataContainer::compareDC>(DataContainerAttr::differs),
    value<&YcDataContainer::setInvalid, &YcDataContainer::isInvalid>(DataContainerAttr::changed),
});
constexpr Attributes kDataContainer{.rows = kDataContainerRows};

// A null pointer must not reach the constructor of the view, which would read through it to find
// the length, so null becomes an empty view.
std::u16string_view viewOf(YcText text) {
  return text ? std::u16string_view(text) : std::u16string_view();
}

// Refers to the container without owning it, so a place should not be kept beyond the call that
// made it.
struct EntryPlace {
  YcStoredDC& container;
  int index;
};

// Supplied containers are data containers too, so they pass the lookup and are then refused with
// notStored.
YcStoredDC& storedContainer(YcClient& client, Handle container) {
  return objectAs<YcStoredDC>(client.find<YcDataContainer>(container), Result::notStored);
}

// Project items are tried first and reach their record in their own way; what is neither an item
// nor a DataCarrier is refused by the cast.
DataRecord& dataOf(KlObject& object) {
  if (auto* const item = kindCast<ProjectItem>(&object)) return item->dataRecord();
  return objectAs<DataCarrier>(object).dataRecord();
}

// Nothing when the object lacks that container, which callers try out all the time.
std::optional<EntryPlace> placeOfField(YcClient& client, Handle object, int32_t number) {
  const DataField field(number);
  // The field number holds both which container of the object is meant and which entry in it. A
  // container that is absent gives no place, while one that is present but not stored is refused
  // with notStored, so callers can tell the two apart.
  YcDataContainer* const container = dataOf(client.find(object)).containerOf(field);
  if (!container) return std::nullopt;
  return EntryPlace{objectAs<YcStoredDC>(*container, Result::notStored), field.entry};
}

// Makes the actual change for setContainers. The index goes straight to the setter, so it does not
// depend on which index is currently selected through the attributes. An object that is not a
// project item has to be a box.
void showContainer(YcClient& client, KlObject& object, entries::ContainerAt at) {
  auto* const data = client.findOrNull<YcDataContainer>(at.container);
  if (auto* const item = kindCast<ProjectItem>(&object)) {
    item->setDC(data, at.index);
  } else {
    objectAs<YcBox>(object).setDataContainer(data, at.index);
  }
}

// Nodes, links and boxes have these under the same ids, so any of their names will do.
void showItemSetting(YcClient& client, const KlObject& object, int32_t attribute, int32_t value) {
  const Handle handle = handleOf(&object);
  if (is<YcProjectNode>(object)) {
    showSetting(client, "ycSetNodeAttr", 0, handle, 0, attribute, value);
  } else if (is<YcProjectLink>(object)) {
    showSetting(client, "ycSetLinkAttr", 0, handle, attribute, value);
  } else {
    showSetting(client, "ycSetBoxAttr", handle, attribute, value);
  }
}

int writeObjectEntry(YcCmdSystem& system, EntryPlace place, Handle handle) {
  KlObject* const object = findOrNull(system, handle);
  // A handle that finds no object is accepted and stores null. Free objects fit in every stored
  // container, highlights only in one that counts their uses, and the rest give wrongObject with
  // the entry left as it was.
  const bool fits = !object || object->isKindOf(KlFreeObject::classId) ||
                    (place.container.countsHighlightUses() && is<YcHilite>(*object));
  return fits ? place.container.setObject(place.index, object) : Result::wrongObject;
}

int writeDateEntry(YcCmdSystem& system, EntryPlace place, KlString text) {
  // The text is trimmed before the test, so one of blanks alone counts as empty. It is then stored
  // as an empty text and never reaches the date parser, so the entry holds no made-up time.
  text.trimRight();
  if (text.isEmpty()) return place.container.setStringValue(place.index, text);
  return place.container.setTimeValue(place.index,
                                      system.base().getDateFormat()->stringToTime(text));
}

// Each code uses one part of `given` and ignores the others, so callers may leave those at any
// value. Failures come back as a result instead of a refusal, apart from what the called functions
// refuse themselves, and writeAll relies on that to stop.
int writeEntry(YcCmdSystem& system, EntryPlace place, EntryCode code, const entries::Value& given) {
  const auto& [value, text, number, source] = given;
  auto& [container, index] = place;
  switch (code) {
    case EntryCode::anyText:
    case EntryCode::text:
      return container.setStringValue(index, text);
    case EntryCode::dateText:
      return writeDateEntry(system, place, text);
    case EntryCode::integerText:
      // An empty text stays an empty text; sent through the conversion, it would become a number
      // and the entry would no longer look empty. The same holds for numberText below.
      if (text.empty()) return container.setStringValue(index, text);
      return container.setLongValue(index, foundation::leadingInteger(text));
    case EntryCode::numberText:
      if (text.empty()) return container.setStringValue(index, text);
      return container.setDoubleValue(index, foundation::leadingNumber(text));
    case EntryCode::seconds:
      return container.setTimeValue(index, static_cast<Seconds>(value));
    case EntryCode::localSeconds:
      return container.setTimeValue(index, system.fromLocalSeconds(static_cast<Seconds>(value)));
    case EntryCode::timeObject:
      // Here the value is not a time but says which time object to use. Its seconds are copied, so
      // later changes to that object don't reach the entry.
      return container.setTimeValue(index, system.timeObject(value).getSeconds());
    case EntryCode::integer:
      return container.setLongValue(index, value);
    case EntryCode::number:
      return container.setDoubleValue(index, number);
    case EntryCode::object:
      return writeObjectEntry(system, place, value);
    case EntryCode::sourceOfText:
      return container.setSource(index, source);
    // Codes that can only be read, such as `kind` or standardNumberText, end here as well.
    default:
      return Result::unknownAttribute;
  }
}

KlString dateText(const YcDataContainer& container, int index, const KlDateFormat* format) {
  // A container need not belong to a project. Without one there are no calendar texts to pass, and
  // the format has to do without them.
  const YcProject* const project = YcProject::of(container);
  return container.getEntryText(index, format, project ? project->getCalendarTextDC() : nullptr);
}

// Most entries are texts, which need no copy on their way.
void writeText(const YcDataContainer& container, int index, const TextBuffer& out) {
  const auto* const stored = kindCast<const YcStoredDC>(&container);
  // A stored text is written out directly as a view of its part; other entries have to be turned
  // into text by getEntryText first.
  if (stored && stored->isTextEntry(index)) return out.write(stored->getSubString(index));
  out.write(container.getEntryText(index));
}

// Each code fills one output and leaves the others untouched. Since nothing is returned, an
// unknown code is refused, where writeEntry returns the same result.
void readEntry(YcCmdSystem& system, const YcDataContainer& container, int index, EntryCode code,
               const Outputs& out) {
  KlBaseSystem& base = system.base();
  switch (code) {
    case EntryCode::anyText:
    case EntryCode::text:
    case EntryCode::numberText:
      return writeText(container, index, out.text);
    case EntryCode::dateText:
      return out.text.write(dateText(container, index, base.getDateFormat()));
    case EntryCode::standardDateText:
      return out.text.write(dateText(container, index, base.getStandardDateFormat()));
    case EntryCode::standardNumberText:
      return out.text.write(container.getNumberText(index, base.getStandardDoubleFormat()));
    case EntryCode::seconds:
      return put(out.value, container.getTimeValue(index));
    case EntryCode::localSeconds:
      return put(out.value, system.toLocalSeconds(container.getTimeValue(index)));
    case EntryCode::ownLocalSeconds: {
      // Unlike localSeconds, this asks for a time entry that may be absent, and gives 0 if there
      // is none. The 0 is not shifted to local time, so it stays recognizable.
      const std::optional<Seconds> time = container.getTimeEntry(index);
      return put(out.value, time ? system.toLocalSeconds(*time) : 0);
    }
    case EntryCode::timeObject:
      // The value output serves as an input here: it says which time object receives the seconds,
      // with 0 taken when the pointer is null. The caller has to set it before the call.
      return system.timeObject(out.value ? *out.value : 0)
          .setSeconds(container.getTimeValue(index));
    case EntryCode::integer:
    case EntryCode::anyInteger:
      return put(out.value, container.getLongValue(index));
    case EntryCode::number:
      return put(out.number, container.getDoubleValue(index));
    case EntryCode::object:
      return put(out.value, handleOf(container.getObject(index)));
    case EntryCode::kind:
      return put(out.value, container.getEntryKind(index));
    default:
      refuse(Result::unknownAttribute);
  }
}

// The oldest way to read an entry also takes supplied containers, and converts less.
void readAnyEntry(YcCmdSystem& system, const YcDataContainer& container, int index, EntryCode code,
                  const Outputs& out) {
  if (code == EntryCode::dateText) refuse(Result::unknownAttribute);
  // Numbers are read from stored containers only. If the entry is not a double, the call succeeds
  // without writing, so the caller's number or buffer keeps what it held.
  if (code == EntryCode::number || code == EntryCode::numberText ||
      code == EntryCode::standardNumberText) {
    if (container.getKind() != DataContainerKind::stored) refuse(Result::wrongClass);
    if (!container.isDoubleEntry(index)) return;
  }
  // A time of 0 counts as no time: the time object is looked up but keeps its seconds, whereas
  // readEntry would set them to 0.
  if (code == EntryCode::timeObject && container.getTimeValue(index) == 0) {
    system.timeObject(out.value ? *out.value : 0);
    return;
  }
  readEntry(system, container, index, code, out);
}

}  // namespace
}  // namespace api

using namespace api;

YC_LIFE_FUNCTIONS(TC, kDataContainerKind)

int api::createHeldContainer(YcClientId client, Handle project, int32_t kind, Handle* container) {
  // Differs from the exported creation in Hold::byCaller, which makes the caller a holder of the
  // new container. It goes by the name of the exported function all the same.
  return createObject("ycCreateTC", kDataContainerKind, client, project, kind, container,
                      Hold::byCaller);
}

YC_ATTRIBUTE_FUNCTIONS(TC, only<YcDataContainer, kDataContainer>)

int ycGetTCEntryLength(YcClientId clientId, YcHandle container, int32_t index, int32_t* length) {
  return query(blind(__func__), clientId, {container, index, length}, [&](YcClient& client) {
    const YcStoredDC& stored = storedContainer(client, container);
    // Negative indexes are refused before getSubString sees them. The container is looked up
    // first, so a bad container is reported ahead of a bad index.
    if (index < 0) refuse(Result::badIndex);
    put(length, stored.getSubString(index).length());
  });
}

int ycGetTCNoOfEntries(YcClientId clientId, YcHandle container, int32_t* count) {
  return query(blind(__func__), clientId, {container, count}, [&](YcClient& client) {
    put(count, storedContainer(client, container).getNoOfEntries());
  });
}

int ycSetAllTCEntries(YcClientId clientId, YcHandle container, char16_t separator, YcText text) {
  return command(blind(__func__), clientId, {container, int32_t{separator}, text},
                 [&](YcClient& client) {
                   storedContainer(client, container).setAllEntries(separator, textOf(text));
                 });
}

int entries::readAny(YcClientId clientId, Handle container, int32_t index, EntryCode code,
                     const Outputs& outputs) {
  // Goes by the name ycReadTCEntry for both functions below. The lookup takes any kind of data
  // container, and readAnyEntry then decides what that kind can give.
  return query(blind("ycReadTCEntry"), clientId,
               {container, index, static_cast<int32_t>(code), &outputs}, [&](YcClient& client) {
                 readAnyEntry(client.system(), client.find<YcDataContainer>(container), index, code,
                              outputs);
               });
}

int ycReadTCEntryEx(YcClientId client, YcHandle container, int32_t index, int32_t code,
                    int32_t* value, int32_t size, char16_t* buffer) {
  return entries::readAny(client, container, index, EntryCode{code}, {value, {size, buffer}});
}

int ycReadTCEntry(YcClientId client, YcHandle container, int32_t index, int32_t size,
                  char16_t* buffer) {
  return entries::readAny(client, container, index, EntryCode::text, {nullptr, {size, buffer}});
}

int entries::write(YcClientId clientId, Handle container, int32_t index, EntryCode code,
                   const Value& value) {
  return command(
      blind("ycWriteDCEntryEx"), clientId,
      {container, index, static_cast<int32_t>(code), value.integer, value.text, value.number},
      [&](YcClient& client) {
        // What writeEntry returns becomes the result of the call, so a code or object that does
        // not fit is reported to the caller.
        return writeEntry(client.system(), {storedContainer(client, container), index}, code,
                          value);
      });
}

int entries::writeAll(YcClientId clientId, Handle container, std::span<const Entry> all) {
  return command(blind(kSeveral), clientId, {}, [&](YcClient& client) {
    // One lookup serves the whole batch. Each write is shown as a call of its own before it is
    // tried, so the one that fails is shown too. The first result other than ok ends the loop: if
    // the second of three entries fails, the third is neither shown nor written.
    YcStoredDC& stored = storedContainer(client, container);
    for (const auto& [index, code, value] : all) {
      showCall(client, "ycWriteDCEntryEx", container, index, static_cast<int32_t>(code),
               value.integer, value.text, value.number);
      if (const int result = writeEntry(client.system(), {stored, index}, code, value))
        return result;
    }
    return Result::ok;
  });
}

int entries::setNumber(YcClientId clientId, Handle container, uint64_t number) {
  return command(blind(kSeveral), clientId, {}, [&](YcClient& client) {
    storedContainer(client, container).setNumber(number);
  });
}

int ycWriteDCEntryEx(YcClientId client, YcHandle container, int32_t index, int32_t code,
                     int32_t value, YcText text, double number) {
  return entries::write(client, container, index, EntryCode{code}, {value, viewOf(text), number});
}

int ycWriteDCEntry(YcClientId client, YcHandle container, int32_t index, int32_t code,
                   int32_t value, YcText text) {
  // The number is fixed at 0, so the code `number` would write 0 through this function; other
  // numbers need the Ex variant.
  return ycWriteDCEntryEx(client, container, index, code, value, text, 0);
}

int ycWriteDCEntryString(YcClientId client, YcHandle container, int32_t index, YcText text) {
  return ycWriteDCEntry(client, container, index, static_cast<int32_t>(EntryCode::text), 0, text);
}

int entries::read(YcClientId clientId, Handle container, int32_t index, EntryCode code,
                  const Outputs& outputs) {
  return query(blind("ycReadDCEntryEx"), clientId,
               {container, index, static_cast<int32_t>(code), &outputs}, [&](YcClient& client) {
                 // Unlike readAny, this takes stored containers only, whatever the code.
                 const YcStoredDC& stored = storedContainer(client, container);
                 // Only the functions that go through an object read dates as texts.
                 if (code == EntryCode::dateText) refuse(Result::unknownAttribute);
                 readEntry(client.system(), stored, index, code, outputs);
               });
}

int ycReadDCEntryEx(YcClientId client, YcHandle container, int32_t index, int32_t code,
                    int32_t* value, int32_t size, char16_t* buffer, double* number) {
  return entries::read(client, container, index, EntryCode{code}, {value, {size, buffer}, number});
}

int ycReadDCEntry(YcClientId client, YcHandle container, int32_t index, int32_t code,
                  int32_t* value, int32_t size, char16_t* buffer) {
  return ycReadDCEntryEx(client, container, index, code, value, size, buffer, nullptr);
}

int entries::writeOf(YcClientId clientId, Handle object, int32_t field, EntryCode code,
                     const Value& value) {
  return command(
      blind({"ycWriteObjectDCEntryEx", Result::noDataContainer}), clientId,
      {object, field, static_cast<int32_t>(code), value.integer, value.text, value.number},
      [&](YcClient& client) {
        // A missing container is an ordinary answer here and not a refusal, as callers use it to
        // find out whether the object has one.
        const std::optional<EntryPlace> place = placeOfField(client, object, field);
        return place ? writeEntry(client.system(), *place, code, value) : Result::noDataContainer;
      });
}

int entries::setContainers(YcClientId clientId, Handle handle,
                           std::span<const ContainerAt> containers) {
  return command(blind(kSeveral), clientId, {}, [&](YcClient& client) {
    KlObject& object = client.find(handle);
    // Selecting an index matters only to the calls that are shown, which start from index 0.
    // Without client.line the lambda does nothing, and showContainer still sets each container.
    // For indexes 0, 2, 2 the shown calls select nothing at first, then 2 once, and 0 again at the
    // end.
    int32_t selected = 0;
    const auto select = [&](int32_t index) {
      if (client.line && std::exchange(selected, index) != index)
        showItemSetting(client, object, NodeAttr::dataContainerIndex, index);
    };
    for (const ContainerAt& each : containers) {
      select(each.index);
      if (client.line) showItemSetting(client, object, NodeAttr::dataContainer, each.container);
      showContainer(client, object, each);
    }
    // Puts the shown selection back to 0, so that shown calls that follow start from the index
    // assumed above. It adds nothing if 0 is still selected.
    select(0);
  });
}

int entries::getContainer(YcClientId clientId, Handle handle, int32_t index, Handle* container) {
  return query(blind(kReading), clientId, {}, [&](YcClient& client) {
    put(container, handleOf(dataOf(client.find(handle)).at(index)));
  });
}

int ycWriteObjectDCEntryEx(YcClientId client, YcHandle object, int32_t field, int32_t code,
                           int32_t value, YcText text, double number) {
  return entries::writeOf(client, object, field, EntryCode{code}, {value, viewOf(text), number});
}

int ycWriteObjectDCEntry(YcClientId client, YcHandle object, int32_t field, int32_t code,
                         int32_t value, YcText text) {
  return ycWriteObjectDCEntryEx(client, object, field, code, value, text, 0);
}

int entries::readOf(YcClientId clientId, Handle object, int32_t field, EntryCode code,
                    const Outputs& outputs) {
  return query(blind({"ycReadObjectDCEntryEx", Result::noDataContainer}), clientId,
               {object, field, static_cast<int32_t>(code), &outputs}, [&](YcClient& client) {
                 const std::optional<EntryPlace> place = placeOfField(client, object, field);
                 // Leaves before any output is written, so without a container the caller's
                 // variables keep their values. Here dateText is allowed, which `read` above
                 // refuses.
                 if (!place) return Result::noDataContainer;
                 readEntry(client.system(), place->container, place->index, code, outputs);
                 return Result::ok;
               });
}

int ycReadObjectDCEntryEx(YcClientId client, YcHandle object, int32_t field, int32_t code,
                          int32_t* value, int32_t size, char16_t* buffer, double* number) {
  return entries::readOf(client, object, field, EntryCode{code}, {value, {size, buffer}, number});
}

int ycReadObjectDCEntry(YcClientId client, YcHandle object, int32_t field, int32_t code,
                        int32_t* value, int32_t size, char16_t* buffer) {
  // There is no place for a double, so null goes along as the number output; numbers can be had as
  // text or through the Ex variant.
  return ycReadObjectDCEntryEx(client, object, field, code, value, size, buffer, nullptr);
}
