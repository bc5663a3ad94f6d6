/*
 * Gives callers of the C functions access to dictionaries whose entries pair a key with a number.
 * Each function finds the dictionary by its handle, and keyOf makes the key from the number and
 * the text, which the caller passes side by side. Entries are then added, removed, or looked up by
 * key, by value or step by step. A walk keeps its place in the dictionary itself, so a first step
 * has to come before the next ones, and two walks over one dictionary disturb each other.
 */
#include "api/commands/object_kind.h"
#include "engine/core/data/collections.h"

namespace api {
namespace {

constexpr ObjectKind kDictionaryKind{
    .make = [](YcClient& client, KlObject&, int32_t kind) -> Ref<KlObject> {
      return make<YcUserDict>(&client.system(), DictionaryKind{kind});
    },
    .includes = is<YcUserDict>,
    .parent = ObjectKind::Parent::client,
};

constexpr AttributeRows kDictionaryRows = attributes({
    gets<&YcUserDict::size>(DictionaryAttr::size),
    gets<&YcUserDict::getKind>(DictionaryAttr::kind),
});
constexpr Attributes kDictionary{.rows = kDictionaryRows};

// Writes just the output that fits the dictionary's sort of key; the other one keeps what the
// caller had in it.
void putKey(const YcUserDict& dictionary, const YcUserDict::Key& key, int32_t* number,
            TextBuffer text) {
  dictionary.hasTextKeys() ? text.write(key.text) : put(number, key.number);
}

// With the values 5, 7, 5 and a search for 5, firstWithValue gives the first entry, nextWithValue
// passes over 7 and gives the third, and one more gives null.
const YcUserDict::Entry* stepThrough(YcUserDict& dictionary, Walk walk, int32_t value) {
  const bool starts = walk == Walk::first || walk == Walk::firstWithValue;
  const bool searches = walk == Walk::firstWithValue || walk == Walk::nextWithValue;
  // The code comes straight from the caller as a number, so an unknown one is refused before the
  // walk's place moves.
  if (!starts && !searches && walk != Walk::next) refuse(Result::unknownMode);
  const YcUserDict::Entry* entry = starts ? dictionary.getFirst() : dictionary.getNext();
  while (searches && entry && entry->value != value) entry = dictionary.getNext();
  return entry;
}

}  // namespace
}  // namespace api

using namespace api;

YC_LIFE_FUNCTIONS(Dict, kDictionaryKind)
YC_ATTRIBUTE_FUNCTIONS(Dict, only<YcUserDict, kDictionary>)

int ycAddToDict(YcClientId clientId, YcHandle handle, int32_t key, YcText textKey, int32_t value) {
  return command(apart(__func__), clientId, {handle, key, textKey, value}, [&](YcClient& client) {
    YcUserDict& dictionary = client.find<YcUserDict>(handle);
    return dictionary.add(dictionary.keyOf(key, textOf(textKey)), value);
  });
}

int ycRemoveFromDict(YcClientId clientId, YcHandle handle, int32_t key, YcText textKey) {
  return command(apart(__func__), clientId, {handle, key, textKey}, [&](YcClient& client) {
    YcUserDict& dictionary = client.find<YcUserDict>(handle);
    return dictionary.remove(dictionary.keyOf(key, textOf(textKey)));
  });
}

int ycGetKeyFromDict(YcClientId clientId, YcHandle handle, int32_t value, int32_t* key,
                     int32_t size, char16_t* textKey) {
  const TextBuffer buffer{size, textKey};
  return query(blind(__func__), clientId, {handle, value, key, buffer}, [&](YcClient& client) {
    const YcUserDict& dictionary = client.find<YcUserDict>(handle);
    const YcUserDict::Entry* const entry = dictionary.entryWith(value);
    if (!entry) refuse(Result::unknownKey);
    putKey(dictionary, entry->key, key, buffer);
  });
}

int ycGetValueFromDict(YcClientId clientId, YcHandle handle, int32_t key, YcText textKey,
                       int32_t* value) {
  return query(blind(__func__), clientId, {handle, key, textKey, value}, [&](YcClient& client) {
    const YcUserDict& dictionary = client.find<YcUserDict>(handle);
    const auto* const entry = dictionary.entryAt(dictionary.keyOf(key, textOf(textKey)));
    // An unknown key leaves the caller's value as it was.
    if (!entry) return Result::unknownKey;
    put(value, entry->value);
    return Result::ok;
  });
}

int ycGetDictElement(YcClientId clientId, YcHandle handle, int32_t walk, int32_t* key, int32_t size,
                     char16_t* textKey, int32_t* value) {
  const TextBuffer buffer{size, textKey};
  return query(blind(__func__), clientId, {handle, walk, key, buffer, value},
               [&](YcClient& client) {
                 YcUserDict& dictionary = client.find<YcUserDict>(handle);
                 // The value is input as well as output: the two searching walks compare with what
                 // it holds, or with 0 if the pointer is null. It has to be read before the put
                 // below overwrites it.
                 const YcUserDict::Entry* const entry =
                     stepThrough(dictionary, Walk{walk}, value ? *value : 0);
                 if (entry) putKey(dictionary, entry->key, key, buffer);
                 // The end of a walk is not refused. A number key and the value become 0, while a
                 // text buffer stays untouched.
                 if (!entry && !dictionary.hasTextKeys()) put(key, 0);
                 put(value, entry ? entry->value : 0);
               });
}
