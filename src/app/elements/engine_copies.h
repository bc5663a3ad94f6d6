#pragma once

#include <algorithm>
#include <functional>
#include <memory>
#include <span>
#include <unordered_map>
#include <vector>

#include "app/engine_names.h"

namespace app {

// What a record's data gave for one property: a number, a text, or nothing.
struct MappedValue {
  static constexpr int kNone = -1;

  int number = kNone;
  Text text = {};

  bool isGiven() const { return number != kNone || !text.empty(); }
  bool operator==(const MappedValue&) const = default;
};

// What the legend says of a mapped value.
struct MappedLegend {
  Text text;
  std::vector<int> places;       // of the entries in their maps; -1 where a map has none
  std::vector<Text> names = {};  // that the text is made of, each once
};

// One attribute of an engine object; of a format, that of one field.
struct EngineProperty {
  static constexpr int kAllFields = -1;

  std::int32_t attribute;
  int field = kAllFields;

  bool operator==(const EngineProperty&) const = default;
};

// What sets a copy apart from its main object: the properties that data gave a value.
struct MappedProperty {
  EngineProperty property;
  MappedValue value;

  bool operator==(const MappedProperty&) const = default;
};
using MappedValues = std::vector<MappedProperty>;

// Hash and equality of keys. Mapped values are looked up as a span, without a vector being made.
struct CopyKeys {
  using is_transparent = void;
  using Values = std::span<const MappedProperty>;

  std::size_t operator()(const void* owner) const { return std::hash<const void*>()(owner); }
  std::size_t operator()(Values values) const {
    std::size_t hash = 0;
    for (const auto& [property, value] : values) {
      hash = hash * 1'000'003 + static_cast<std::size_t>(property.attribute + property.field);
      hash = hash * 1'000'003 + static_cast<std::size_t>(value.number);
      if (!value.text.empty()) hash ^= std::hash<Text>()(value.text);
    }
    return hash;
  }
  bool operator()(const void* a, const void* b) const { return a == b; }
  bool operator()(Values a, Values b) const {
    return std::equal(a.begin(), a.end(), b.begin(), b.end());
  }
};

// An engine object, and the copies of it that show other values: one for each combination of mapped
// values, or with `const void*` as the key, one for each row or histogram. It owns them all. A copy
// of this holds nothing.
template <class T, class CopyKey = MappedValues>
class EngineCopies {
 public:
  EngineCopies() = default;
  EngineCopies(const EngineCopies&) {}
  EngineCopies& operator=(const EngineCopies&) = delete;

  T* main() const { return main_.get(); }  // null until it is set
  // In place of the former one and its copies.
  T& setMain(std::unique_ptr<T> object) {
    copies_.clear();
    main_ = std::move(object);
    return *main_;
  }
  std::unique_ptr<T> takeMain() { return std::move(main_); }
  void releaseCopies() { copies_.clear(); }
  // Those that nothing shows any more. Answers how many they were.
  std::size_t releaseUnusedCopies() {
    return std::erase_if(copies_,
                         [](const auto& entry) { return !entry.second.object->isInUse(); });
  }
  void releaseAll() {
    copies_.clear();
    main_.reset();
  }

  std::size_t countCopies() const { return copies_.size(); }
  T* find(const auto& key) const {
    const auto found = copies_.find(key);
    return found == copies_.end() ? nullptr : found->second.object.get();
  }
  // `own` is what the copy took from data.
  T& add(CopyKey key, std::unique_ptr<T> copy, std::vector<EngineProperty> own = {}) {
    Copy entry{std::move(copy), std::move(own)};
    return *copies_.insert_or_assign(std::move(key), std::move(entry)).first->second.object;
  }
  void erase(const CopyKey& key) { copies_.erase(key); }

  void forEachCopy(const auto& visit) const {
    for (const auto& [key, copy] : copies_) visit(*copy.object);
  }
  void forEachKeyAndCopy(const auto& visit) const {
    for (const auto& [key, copy] : copies_) visit(key, *copy.object);
  }
  // The main object and all copies.
  void forEach(const auto& visit) const {
    if (main_) visit(*main_);
    forEachCopy(visit);
  }
  // The same without the copies that took this property from data, for all fields or for that one.
  void forEachFollower(EngineProperty property, const auto& visit) const {
    if (main_) visit(*main_);
    for (const auto& [key, copy] : copies_) {
      if (!copy.owns(property)) visit(*copy.object);
    }
  }

 private:
  struct Copy {
    std::unique_ptr<T> object;
    std::vector<EngineProperty> own;

    bool owns(EngineProperty property) const {
      return std::any_of(own.begin(), own.end(), [property](EngineProperty mine) {
        return mine.attribute == property.attribute &&
               (mine.field == property.field || mine.field == EngineProperty::kAllFields ||
                property.field == EngineProperty::kAllFields);
      });
    }
  };

  std::unique_ptr<T> main_;
  std::unordered_map<CopyKey, Copy, CopyKeys, CopyKeys> copies_;
};

}  // namespace app
