#pragma once

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <span>

#include "engine/core/attribute_access.h"

// The attributes of a kind of object are a table, checked and sorted by the compiler:
//
//   constexpr AttributeRows kRibbonRows = attributes({
//       value<&YcRibbon::fontColor>(RibbonAttr::fontColor),               // a data member
//       value<&YcRibbon::border>(RibbonAttr::border).in<0, 2>(),
//       value<&YcRibbon::setFont, &YcRibbon::font>(RibbonAttr::font).then(kWholeScale),
//       member<&YcRibbon::ticks, &Ticks::length>(RibbonAttr::tickLength),  // one inside another
//       sets<&YcRibbon::reset>(RibbonAttr::reset),
//       gets(RibbonAttr::height, [](YcRibbon& ribbon) { return ribbon.span().length(); }),
//   });
//   constexpr Attributes kRibbon{.rows = kRibbonRows, .after = refresh};
//
// A function is a member function, or a free one or a lambda that takes the object first. Its other
// parameters are filled from the call by their types (attribute_values.h):
//
//   int, bool, an enum      the caller's value            KlString, u16string_view   his text
//   T&                      the object of that handle     T*, Ref<T>                 0 is none
//   Seconds                 a time, if the name says Moment; optional<Seconds> may be missing
//   RangeIndex              which id of a range           Call&                      everything
//
// A setter that returns an `int` returns the result code. What a getter returns is the answer; it
// fails with `refuse`, and one that returns nothing answers through the call. The getter of a
// `Filled` name returns nothing, whether there was something to fill in (bool), or a code (int).
namespace engine {

// The caller's values `from` to `to` are kept as `stored`, `stored` + 1 and so on.
struct Accepted {
  int32_t from;
  int32_t to;
  int32_t stored;
};

// A row of a table. Its functions return a changed copy, so that they can be chained.
struct Attribute {
 private:  // first, since some compilers evaluate only what they have seen
  template <class T>
  constexpr Attribute with(T Attribute::*member, std::type_identity_t<T> value) const {
    Attribute changed = *this;
    changed.*member = value;
    return changed;
  }

  // Groups of `size` values: the first of each is `from`, the others stand at these places.
  template <std::size_t size, std::size_t to, std::size_t stored, int32_t... values>
  static constexpr auto kAccepted = [] {
    static_assert(sizeof...(values) % size == 0);
    constexpr std::array all{values...};
    std::array<Accepted, all.size() / size> groups{};
    for (std::size_t i = 0; i < all.size(); i += size) {
      groups[i / size] = {all[i], all[i + to], all[i + stored]};
    }
    return groups;
  }();
  template <std::size_t size, std::size_t to, std::size_t stored, int32_t... values>
  constexpr Attribute accepting() const {
    return with(&Attribute::accepted, kAccepted<size, to, stored, values...>);
  }

 public:
  // Pairs of a first and a last value.
  template <auto... bounds>
  constexpr Attribute in() const {
    return accepting<2, 1, 0, static_cast<int32_t>(bounds)...>();
  }
  template <auto first>
  constexpr Attribute atLeast() const {
    return in<first, INT32_MAX>();
  }
  constexpr Attribute onOff() const { return in<0, 1>(); }
  template <auto... values>
  constexpr Attribute oneOf() const {
    return accepting<1, 0, 0, static_cast<int32_t>(values)...>();
  }
  // Pairs of the caller's value and the stored one. A get answers the first that fits.
  template <auto... pairs>
  constexpr Attribute map() const {
    return accepting<2, 0, 1, static_cast<int32_t>(pairs)...>();
  }
  // For other values than the accepted ones: this result, and nothing changes.
  constexpr Attribute elseCode(int code) const { return with(&Attribute::refused, code); }
  constexpr Attribute othersIgnored() const { return elseCode(Result::ok); }
  constexpr Attribute othersKept() const { return with(&Attribute::keepsOthers, true); }

  // The result of a get that finds nothing, in place of the answer 0.
  constexpr Attribute noneIs(int code) const { return with(&Attribute::none, code); }
  // The result when the value is the handle of an object of the wrong kind.
  constexpr Attribute wrongKindIs(int code) const { return with(&Attribute::otherKind, code); }
  // The result when the object itself is not of the class that the row's function or member has.
  constexpr Attribute otherClassIs(int code) const { return with(&Attribute::otherClass, code); }

  // Bits of the table's own, for its `before` and its `after`.
  constexpr Attribute on(auto bits) const { return with(&Attribute::needs, uint32_t(bits)); }
  constexpr Attribute then(auto bits) const { return with(&Attribute::effect, uint32_t(bits)); }

  // The form follows from the name; these are for an attribute that has both.
  constexpr Attribute numberForm() const { return with(&Attribute::form, CallForm::number); }

  std::array<int32_t, 4> ids{};  // the id and its aliases
  int32_t last = 0;              // of a range that starts at the first id
  int ways = 0;
  CallForm form = CallForm::number;
  attribute_access::Access set{};
  attribute_access::Access get{};
  std::span<const Accepted> accepted{};  // empty: any value
  bool keepsOthers = false;
  int refused = Result::outOfRange;
  int none = Result::ok;
  int otherKind = Result::wrongObject;
  int otherClass = Result::unknownAttribute;
  uint32_t needs = 0;
  uint32_t effect = 0;
};

// A row without its operations.
template <Ways ways, class Owner, Ways allowed, class Named, class Key>
constexpr Attribute rowFor(const Attr<Owner, allowed, Named, Key>& name) {
  static_assert((ways & allowed) == ways, "the name does not have this way");
  return {.ids{name.ids[0], name.ids[1], name.ids[2], name.ids[3]},
          .last = name.last,
          .ways = ways,
          .form = std::is_same_v<Named, Pointer> ? CallForm::pointer : CallForm::number};
}

// A data member that is reached through others, or through getters; set and read as the name says.
template <auto first, auto... path, class Owner, Ways ways, class Named, class Key>
constexpr Attribute member(const Attr<Owner, ways, Named, Key>& name) {
  using namespace attribute_access;
  constexpr decltype(signatureOf(first)) start;
  Attribute row = rowFor<ways>(name);
  if constexpr ((ways & kSet) != 0) row.set = memberSetter<Named, first, path...>(start);
  if constexpr ((ways & kGet) != 0) row.get = memberGetter<Named, first, path...>(start);
  return row;
}

template <auto function, class Owner, Ways ways, class Named, class Key>
constexpr Attribute sets(const Attr<Owner, ways, Named, Key>& name) {
  using namespace attribute_access;
  constexpr decltype(signatureOf(function)) signature;
  Attribute row = rowFor<kSet>(name);
  if constexpr (std::is_member_object_pointer_v<decltype(function)>) {
    row.set = memberSetter<Named, function>(signature);
  } else {
    row.set = setter<function, Named>(signature);
  }
  return row;
}

template <auto function, class Owner, Ways ways, class Named, class Key>
constexpr Attribute gets(const Attr<Owner, ways, Named, Key>& name) {
  using namespace attribute_access;
  constexpr decltype(signatureOf(function)) signature;
  Attribute row = rowFor<kGet>(name);
  if constexpr (std::is_member_object_pointer_v<decltype(function)>) {
    row.get = memberGetter<Named, function>(signature);
  } else {
    row.get = getter<function, Named>(signature);
  }
  return row;
}

template <auto dataMember>
constexpr Attribute value(const auto& name) {
  return member<dataMember>(name);
}

template <auto set, auto get>
constexpr Attribute value(const auto& name) {
  Attribute row = sets<set>(name);
  row.get = gets<get>(name).get;
  row.ways = kBoth;
  return row;
}

// The same with lambdas, which capture nothing and name the types of their parameters.
template <class Set>
constexpr Attribute sets(const auto& name, Set) {
  return sets<attribute_access::functionOf<Set>>(name);
}
template <class Get>
constexpr Attribute gets(const auto& name, Get) {
  return gets<attribute_access::functionOf<Get>>(name);
}
template <class Set, class Get>
constexpr Attribute value(const auto& name, Set, Get) {
  return value<attribute_access::functionOf<Set>, attribute_access::functionOf<Get>>(name);
}

// An attribute that does nothing but give this result.
template <int code, class Owner, Ways ways, class Named, class Key>
constexpr Attribute answers(const Attr<Owner, ways, Named, Key>& name) {
  Attribute row = rowFor<ways>(name);
  row.set = row.get = {attribute_access::targetIn<KlObject>, [](void*, Call&) { return code; }};
  return row;
}

// An attribute that always reads as this value. Where it can be set, that changes nothing.
template <auto constant>
constexpr Attribute readsAs(const auto& name) {
  Attribute row = answers<Result::ok>(name);
  row.get.run = [](void*, Call& call) { return call.answer(int64_t(constant)), Result::ok; };
  return row;
}

// Leads from an id, or a range of them, to a row.
struct AttributeIndex {
  int32_t from = 0;
  int32_t to = 0;
  uint16_t row = 0;
};

template <std::size_t size>
struct AttributeRows {
  std::array<Attribute, size> rows{};
  std::array<AttributeIndex, 4 * size> index{};  // sorted
  std::size_t indexSize = 0;
};

// Does not compile when two rows have the same id, way and form, or ranges overlap in part.
template <std::size_t size>
consteval AttributeRows<size> attributes(const Attribute (&&rows)[size]) {
  AttributeRows<size> table;
  for (uint16_t i = 0; i < size; ++i) {
    table.rows[i] = rows[i];
    for (const int32_t id : rows[i].ids) {
      const int32_t last = rows[i].last ? rows[i].last : id;
      if (id) table.index[table.indexSize++] = {std::min(id, last), std::max(id, last), i};
    }
  }
  const std::span index(table.index.data(), table.indexSize);
  std::sort(index.begin(), index.end(), [](auto& a, auto& b) { return a.from < b.from; });
  for (std::size_t i = 0; i < index.size(); ++i) {
    for (std::size_t k = i + 1; k < index.size() && index[k].from <= index[i].to; ++k) {
      if (index[k].from != index[i].from || index[k].to != index[i].to) throw "ranges overlap";
      const Attribute &a = rows[index[i].row], &b = rows[index[k].row];
      if (a.form == b.form && (a.ways & b.ways)) throw "an id is given twice";
    }
  }
  return table;
}

struct Attributes;
// The ID and the user's value, which every object has.
extern const Attributes kObjectAttributes;

// The table of one class. An access costs a binary search in it, and in its bases.
struct Attributes {
  struct Rows {
    constexpr Rows() = default;
    template <std::size_t size>
    constexpr Rows(const AttributeRows<size>& table)
        : all(table.rows), index(table.index.data(), table.indexSize) {}
    std::span<const Attribute> all;
    std::span<const AttributeIndex> index;
  };

  Rows rows;
  const Attributes* base = &kObjectAttributes;  // asked for the ids that this table lacks
  // Runs before each of this table's own rows. It may put another object into the call, such as
  // the part of the object that has the attribute. Any result but `ok` ends the access.
  int (*before)(Call&, uint32_t needs) = nullptr;
  void (*after)(Call&, uint32_t effect) = nullptr;  // after a set of an own row has succeeded
  int unknownSet = Result::unknownAttribute;
  int unknownGet = Result::unknownAttribute;
  int otherForm = Result::unknownAttribute;  // for a pointer attribute asked in the number form
  std::optional<int> unknownPointer{};       // in place of the first two, in the pointer form

  // Sets or reads an attribute of an object, and answers the result code.
  int access(KlObject& object, Call call) const;
  bool has(const Call& call) const;

 private:
  int run(Call& call) const;
};

}  // namespace engine
