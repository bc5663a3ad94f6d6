/*
 * Reads and writes attributes of objects by number, with tables in place of a method for each.
 * access() finds the row for an id, a direction and a form, first in the object's own table and
 * then in its bases, and run() carries it out: check, find the target, convert the value, call,
 * and convert the answer back. Tables must stay in place and unchanged once they have been asked,
 * since each thread remembers rows by their address.
 */
#include "engine/core/attribute.h"

#include <cstdlib>

namespace engine {
namespace {

struct FoundRow {
  const Attributes* table = nullptr;
  const Attribute* row = nullptr;
};

// Apart, so that an answer that is remembered has no registers to save.
[[gnu::noinline]] FoundRow searchRow(const Attributes* table, int32_t id, int ways, CallForm form) {
  for (; table; table = table->base) {
    const auto index = table->rows.index;
    // The index has to be sorted by its lower bounds. The search starts behind the last entry that
    // begins at or before id and goes back while entries reach it, because several rows may share
    // an id and differ in direction or form.
    auto entry = std::upper_bound(index.begin(), index.end(), id,
                                  [](int32_t id, const AttributeIndex& e) { return id < e.from; });
    while (entry != index.begin() && (--entry)->to >= id) {
      const Attribute& row = table->rows.all[entry->row];
      if ((row.ways & ways) && row.form == form) return {table, &row};
    }
  }
  return {};
}

// Callers ask for the same few attributes again and again, so each thread remembers their rows.
FoundRow findRow(const Attributes* table, int32_t id, int ways, CallForm form) {
  struct Known {
    const Attributes* table;
    uint64_t question;
    FoundRow answer;
  };
  constexpr int kBits = 9;
  constinit thread_local Known answers[1 << kBits] = {};

  // Direction and form must fit into 4 bits each. Id 3 with ways 1 and form 0 gives 3 * 256 + 16 =
  // 784.
  const uint64_t question = uint64_t(uint32_t(id)) << 8 | uint64_t(ways) << 4 | uint64_t(form);
  const uint64_t key = uintptr_t(table) * 8191 + question;
  // The upper 9 bits of the product choose one of 512 places. Two questions may meet there; the
  // newer one then replaces the older.
  Known& known = answers[key * 0x9E3779B97F4A7C15u >> (64 - kBits)];
  // Compares the whole question and not its place, so a collision costs a search but gives no
  // wrong row. That nothing was found is remembered as well.
  if (known.table == table && known.question == question) return known.answer;
  const FoundRow found = searchRow(table, id, ways, form);
  known = {table, question, found};
  return found;
}

// Nothing for a value that the row does not accept.
std::optional<int32_t> storedValue(const Attribute& row, int32_t value) {
  for (const Accepted& range : row.accepted) {
    // If 10 to 12 are stored from 0 on, 11 becomes 11 + (0 - 10) = 1, and callersValue() makes 1 -
    // 0 + 10 = 11 of it again.
    if (range.from <= value && value <= range.to) return value + (range.stored - range.from);
  }
  if (row.accepted.empty() || row.keepsOthers) return value;
  return std::nullopt;
}

int64_t callersValue(const Attribute& row, int64_t stored) {
  for (const Accepted& range : row.accepted) {
    const int64_t value = stored - range.stored + range.from;
    if (range.from <= value && value <= range.to) return value;
  }
  // A stored value outside the ranges goes to the caller as it is.
  return stored;
}

constexpr Attribute kUserValue =
    value<&KlRObj::setUserNumber, &KlRObj::getUserNumber>(ObjectAttr::userValue);

constexpr AttributeRows kObjectRows = attributes({
    sets<&KlRObj::setID>(ObjectAttr::id),
    kUserValue,
    kUserValue.numberForm(),
});

}  // namespace

constexpr Attributes kObjectAttributes{.rows = kObjectRows, .base = nullptr};

int Call::otherKind() const { return row ? row->otherKind : Result::wrongObject; }

bool Attributes::has(const Call& call) const {
  return findRow(this, call.id, call.sets ? kSet : kGet, call.form).row;
}

int Attributes::access(KlObject& object, Call call) const {
  const auto [table, row] = findRow(this, call.id, call.sets ? kSet : kGet, call.form);
  if (!row) {
    // Tells a caller who used a number for an attribute that has just a pointer form, if the table
    // has a code for that.
    if (call.form == CallForm::number && otherForm != Result::unknownAttribute &&
        findRow(this, call.id, kBoth, CallForm::pointer).row) {
      return otherForm;
    }
    if (call.form == CallForm::pointer && unknownPointer) return *unknownPointer;
    return call.sets ? unknownSet : unknownGet;
  }
  call.object = &object;
  call.row = row;
  // For a row that covers a run of ids: if the first is 100, id 103 gets index 3. The distance has
  // no sign, so a run may also go down.
  call.index = row->last ? std::abs(call.id - row->ids[0]) : 0;
  // The table in which the row was found runs it, so its own before and after apply, not those of
  // the table that was asked.
  return table->run(call);
}

int Attributes::run(Call& call) const {
  const Attribute& row = *call.row;
  Call::Answers answers;
  call.answers_ = &answers;
  // Here and below any code but 0 ends the call, so Result::ok has to be 0.
  if (const int code = before ? before(call, row.needs) : Result::ok) return code;
  const attribute_access::Access& way = call.sets ? row.set : row.get;
  void* const target = way.target(*call.object);
  if (!target) return row.otherClass;

  if (call.sets) {
    const std::optional<int32_t> stored = storedValue(row, call.value);
    if (!stored) return row.refused;
    call.value = *stored;
    if (const int code = way.run(target, call)) return code;
    // Comes after a successful change; a refused value or a failed setter has returned by now.
    if (after) after(call, row.effect);
    return Result::ok;
  }

  if (const int code = way.run(target, call)) return code;
  if (answers.nothing) {
    // A getter without a value yields the row's own code, or 0 as the answer if the row has none.
    if (row.none != Result::ok) return row.none;
    call.answer(0);
  } else if (answers.value) {
    call.answer(callersValue(row, *answers.value));
  }
  call.deliver();
  return Result::ok;
}

}  // namespace engine
