#pragma once

#include <array>
#include <memory_resource>

#include "app/elements/engine_context.h"
#include "app/elements/engine_copies.h"

// Looks that depend on data. All records with the same mapped values share one copy of the engine
// object, which is made when the first of them asks.
namespace app {

class RyAttribute;
class RyFormat;
class RyHighlight;

// Both answer the main object, which may be null, without a record and where its data give nothing.
// `objects` are those that show the highlight or format: its own, or those it was laid over.
GfHighlight* getDataDependentGfHighlight(const EngineContext& context, RyHighlight& highlight,
                                         EngineCopies<GfHighlight>& objects,
                                         const GfDCUser* record);
GfFormat* modifyGfFormatDataDepending(const EngineContext& context, RyFormat& format,
                                      EngineCopies<GfFormat>& objects, const GfDCUser* record);

// Gives the copies their mapped values again, after a new layout has reset their fields.
void restoreMappedValues(const EngineContext& context, EngineCopies<GfFormat>& objects);

// What a record's data give for the bindings of one attribute. A few values need no allocation.
class RecordValues {
 public:
  RecordValues(const EngineContext& context, RyAttribute& attribute, const GfDCUser& record);
  RecordValues(const RecordValues&) = delete;
  RecordValues& operator=(const RecordValues&) = delete;

  void add(EngineProperty property, MappedValue value);
  std::span<const MappedProperty> all() const { return values_; }
  bool isEmpty() const { return values_.empty(); }

  // Enters a copy that shows these values.
  template <class T>
  T& addCopy(EngineCopies<T>& objects, std::unique_ptr<T> copy) const {
    std::vector<EngineProperty> own;
    for (const MappedProperty& value : values_) own.push_back(value.property);
    return objects.add({values_.begin(), values_.end()}, std::move(copy), std::move(own));
  }

 private:
  void addFont(int field, TextView description);

  alignas(MappedProperty) std::array<std::byte, 32 * sizeof(MappedProperty)> room_;
  std::pmr::monotonic_buffer_resource memory_{room_.data(), room_.size()};
  std::pmr::vector<MappedProperty> values_{&memory_};
};

// Adds the legend texts of the map entries that a record meets, with blanks between them.
void appendMappedLegend(const EngineContext& context, RyAttribute& attribute,
                        const GfDCUser& record, MappedLegend& legend);

// Older configurations name the grouping level by an index behind the last field of the main table.
// Such an index becomes the present one; true then.
bool fixDataFieldIndex(const RyFormatsHighlights& formats, int& field);

// The picture of an image resource or a file; null for an empty name, and a file that is not there.
GfInclGraphic* findGraphic(RyGlobalDataHolder& holder, GfObject& owner, TextView name);

}  // namespace app
