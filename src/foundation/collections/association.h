#pragma once

#include <cstdint>
#include <string_view>

#include "foundation/core/object.h"
#include "foundation/core/text.h"

namespace foundation {

// An entry of a dictionary: it holds a value, and its key alone decides its hash and equality.
class KlAssociation : public KlObject {
  KL_CLASS(8, 8)

 public:
  KlObject* getValue() const { return value_.get(); }
  void setValue(KlObject* value);  // Result::internalError for null

  bool isEqual(const KlObject* other) const override = 0;
  std::uint32_t hash() const override = 0;

 protected:
  explicit KlAssociation(KlObject* value) : value_(value) {}
  virtual void valueFields(Fields& fields);
  Ref<KlObject> value_;
};

// The kinds of keys: how callers name them (Key) and look for them (Wanted), how an entry keeps
// them (Kept), and the ids of the classes that are made of them.
struct LongKey {
  using Key = std::int32_t;
  using Wanted = Key;
  using Kept = std::int32_t;
  static constexpr ClassId associationId = 1008;
  static constexpr ClassId dictionaryId(bool ordered) { return ordered ? 1029 : 1011; }
  static constexpr std::string_view name = "KlLongKey";
};
struct ObjectKey {  // compared by the objects' isEqual
  using Key = KlObject*;
  using Wanted = const KlObject*;
  using Kept = Ref<KlObject>;
  static constexpr ClassId associationId = 1007;
  static constexpr ClassId dictionaryId(bool ordered) { return ordered ? 1013 : 10; }
  static constexpr std::string_view name = "KlObjectKey";
};
struct StringKey {
  using Key = std::u16string_view;
  using Wanted = Key;
  using Kept = Ref<KlString>;
  static constexpr ClassId associationId = 1009;
  static constexpr ClassId dictionaryId(bool ordered) { return ordered ? 1030 : 1012; }
  static constexpr std::string_view name = "KlStringKey";
};
struct PointerKey {  // an address, whatever it stands for
  using Key = const void*;
  using Wanted = Key;
  using Kept = const void*;
  static constexpr ClassId associationId = 1037;
  static constexpr ClassId dictionaryId(bool) { return 1038; }
  static constexpr std::string_view name = "KlPointerKey";
};

template <class Kind>
class KeyAssociation : public KlAssociation {
 public:
  using Key = typename Kind::Key;
  static constexpr ClassId classId = Kind::associationId;
  ClassId isA() const override { return classId; }

  explicit KeyAssociation(Key key = {}, KlObject* value = nullptr);

  Key getKey() const;
  bool hasKey(typename Kind::Wanted key) const;

  void fields(Fields& fields) override;
  void printOn(std::ostream& out) const override;
  bool isEqual(const KlObject* other) const override;
  int compare(const KlObject* other) const override;
  std::uint32_t hash() const override;

 private:
  typename Kind::Kept key_;
};

using KlLongKeyAssociation = KeyAssociation<LongKey>;
using KlObjectKeyAssociation = KeyAssociation<ObjectKey>;
using KlStringKeyAssociation = KeyAssociation<StringKey>;
using KlPointerKeyAssociation = KeyAssociation<PointerKey>;

}  // namespace foundation
