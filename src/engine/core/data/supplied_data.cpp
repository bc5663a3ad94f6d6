/*
 * Answers reads of container entries by calling back into the application. Both kinds of container
 * go through `ask`, which finds the key of the record in the project's tables, and through `keep`,
 * which holds the answer for the caller. The container that fetches whole records shares one split
 * record in YcDCSystem, and `lastAsked_` tells whose it is.
 */
#include "engine/core/data/supplied_data.h"

#include "engine/core/call.h"
#include "engine/core/command_system.h"
#include "foundation/core/guards.h"

namespace engine {

YcDCSystem& YcDCSystem::of(KlSystem* system) {
  return *static_cast<YcDCSystem*>(YcCmdSystem::of(system).getSubsystemObj(classId));
}

template <class Callback, class... Arguments>
int32_t YcSuppliedDC::ask(Callback callback, Arguments... arguments) const {
  KlTableManager* const project = getTableManager();
  const auto tableType = project ? project->getTableType(isA()) : KlTableManager::none;
  if (tableType == KlTableManager::none) {
    fail(Result::wrongClass, this, "YcSuppliedDC::getCallbackParameters: Invalid object type");
  }
  const RecordKey keyKind = tableType == KlTableManager::userName     ? RecordKey::userName
                            : tableType == KlTableManager::userNumber ? RecordKey::userNumber
                                                                      : RecordKey::tableNumber;
  ObjectID id;
  const void* key = &id.number;
  // getID fills `id`, to whose number `key` already points; the text of a name can be taken only
  // afterwards.
  if (project->getTable(isA()).table->getID(this, id) != 0) {
    fail(Result::noID, this, "YcSuppliedDC::getCallbackParameters: ID not found");
  }
  if (keyKind == RecordKey::userName) key = id.name.getText();
  YcCmdSystem& client = YcCmdSystem::of(getSystem());
  const Restore asking(client.asksClient, true);
  return callback(client.clientId(), project->getHolderHandle(), getHandle(), key, keyKind,
                  arguments...);
}

std::u16string_view YcSuppliedDC::keep(std::u16string_view entry) const {
  lastEntry_.assign(entry);
  return lastEntry_;
}

std::u16string_view YcSuSiDC::getSubString(int index) const {
  const auto callback = YcDCSystem::of(getSystem()).singleRecordCallback;
  if (!callback) return {};
  const char16_t* text = nullptr;
  if (const int32_t code = ask(callback, index, &text)) fail(code, this, "");
  return keep(textOf(text));
}

// Otherwise a new container at the same address would be taken for the owner of the shared record.
YcSuCoDC::~YcSuCoDC() noexcept {
  YcDCSystem& shared = YcDCSystem::of(getSystem());
  if (shared.lastAsked_ == this) shared.lastAsked_ = nullptr;
}

std::u16string_view YcSuCoDC::getSubString(int index) const {
  YcDCSystem& shared = YcDCSystem::of(getSystem());
  if (shared.lastAsked_ != this) {
    int32_t separator = 0;
    const char16_t* text = nullptr;
    // On failure `lastAsked_` stays as it was, so the next reading asks again and the other
    // container's record still serves.
    if (!shared.collectionCallback || ask(shared.collectionCallback, &separator, &text) != 0) {
      return {};
    }
    const auto pieces = splitRecord(textOf(text), static_cast<char16_t>(separator));
    // The pieces are only views of the application's text, so they are copied here.
    shared.record_.assign(pieces.begin(), pieces.end());
    shared.lastAsked_ = this;
  }
  // A negative index becomes a huge unsigned number and so gives an empty entry too.
  const bool isThere = static_cast<std::size_t>(index) < shared.record_.size();
  return keep(isThere ? shared.record_[index].view() : std::u16string_view());
}

}  // namespace engine
