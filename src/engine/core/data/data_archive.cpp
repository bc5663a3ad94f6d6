// Containers in archives, where every entry is an object and several containers are an array.

#include "engine/core/data/classes.h"
#include "engine/core/data/data_record.h"
#include "engine/core/data/supplied_data.h"
#include "foundation/collections/array.h"
#include "foundation/core/boxes.h"
#include "foundation/core/fields.h"

namespace engine {

// A time or a number in an archive. A double is kept in the text; older readers see it rounded.
class YcDCEntry : public KlString {
  KL_CLASS(1400)

 public:
  // Texts are stored as plain strings and objects as themselves; only integers, times and doubles
  // need a YcDCEntry.
  static Ref<KlObject> objectFor(const YcStoredDC& container, int index) {
    const EntryValue& entry = container.at(index);
    if (entry.isText()) return make<KlString>(entry.text());
    // Object entries report the kind `none` too, so this branch must hand out the object.
    if (container.getEntryKind(index) == EntryKind::none) return container.getObject(index);
    const Ref<YcDCEntry> stored = make<YcDCEntry>();
    stored->value_ = container.getLongValue(index);
    if (container.isTimeEntry(index)) stored->form_ = Form::time;
    // For 2.5, `value_` already holds the rounded 3 and the text becomes "2.5". Seventeen digits
    // are enough to get any double back exactly.
    if (const auto number = entry.number()) {
      stored->form_ = Form::number;
      stored->appendDouble(*number, "%.17g");
    }
    return stored;
  }

  static EntryValue entryFor(KlObject* object) {
    // Must come before the test for KlString, the base class, or times and numbers would return as
    // texts. An unknown form falls through to the integer.
    if (const auto* const stored = dynamic_cast<YcDCEntry*>(object)) {
      if (stored->form_ == Form::number) return stored->toDouble();
      if (stored->form_ == Form::time) return static_cast<Seconds>(stored->value_);
      return stored->value_;
    }
    if (const auto* const text = dynamic_cast<KlString*>(object)) return EntryValue(text->view());
    return EntryValue(object);
  }

  void fields(Fields& fields) override {
    KlString::fields(fields);
    fields.i32(value_).i32(form_);
    // Only the low 16 bits count: a stored 0x00050001 reads as 1, a time.
    form_ = Form{static_cast<int16_t>(form_)};
  }

 private:
  enum class Form : int32_t { integer = 0, time = 1, number = 2 };
  int32_t value_ = 0;
  Form form_ = Form::integer;
};

namespace {

// No entry is made of it any more, but files may hold one.
class YcDCEntryInteger : public KlInteger {
  KL_CLASS(1712)
};

}  // namespace

void YcStoredDC::fields(Fields& fields) {
  Ref<KlArrayOfObj> array;
  // An empty container stores a null reference, and loading then leaves it without entries.
  if (!fields.loading() && !entries_.empty()) {
    array = make<KlArrayOfObj>(getNoOfEntries());
    for (int i = 0; i < getNoOfEntries(); ++i)
      array->atPut(i, YcDCEntry::objectFor(*this, i).get());
  }
  Ref<KlObject> functors;  // they register again
  // The order of these calls is the layout of the archive, for storing and loading alike. The
  // functors are read only to step over them.
  fields.ref(array);
  fields.since(4, 8, 1998).i32(invalid_);
  fields.since(19, 11, 1998).ref(functors);
  KlRObj::fields(fields);

  if (!fields.loading() || !array) return;
  // The members are turned into entries only once the archive has loaded them; the captured
  // reference keeps the array alive until then. Going past write() leaves the loaded `invalid_`
  // and the write count alone.
  fields.archive().whenLoaded([this, array] {
    entries_.reserve(array->size());
    for (int i = 0; i < array->size(); ++i) entries_.push_back(YcDCEntry::entryFor(array->at(i)));
  });
}

void DataRecord::fields(Fields& fields) {
  Archive& archive = fields.archive();
  if (!fields.loading()) {
    // A lone container is stored without an array around it, so loading has to tell the two apart
    // by the class of the object.
    if (!containers_.isList()) return archive.store(at(0));
    const Ref<KlArrayOfObj> array = make<KlArrayOfObj>(size());
    for (int i = 0; i < size(); ++i) array->atPut(i, at(i));
    return archive.store(array.get());
  }
  if (fields.absent()) return;

  KlObject* const loaded = archive.load();
  if (const auto* const array = dynamic_cast<KlArrayOfObj*>(loaded)) {
    archive.whenLoaded([this, array] {
      // A member that is no container becomes an empty place, so the later ones keep their
      // indexes.
      for (int i = 0; i < array->size(); ++i) set(i, dynamic_cast<YcDataContainer*>(array->at(i)));
    });
  } else if (auto* const container = dynamic_cast<YcDataContainer*>(loaded)) {
    set(0, container);
  } else if (loaded) {
    archive.corrupted();
  }
}

void registerDataClasses(ClassFactory& factory) {
  factory.add<YcStoredDC>();
  factory.add<YcSuSiDC>();
  factory.add<YcSuCoDC>();
  factory.add<YcDCEntry>();
  factory.add<YcDCEntryInteger>();
  factory.add<YcDCChangeFunctor>();
}

}  // namespace engine
