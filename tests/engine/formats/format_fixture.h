/*
 * Shared ground for the format tests: builds formats from definitions and records from texts, and
 * draws into a painter that records. Formats, records and painter all belong to the one system
 * made here.
 */
#pragma once

#include <gtest/gtest.h>

#include <initializer_list>

#include "engine/core/command_system.h"
#include "engine/core/data/data_record.h"
#include "engine/formats/fields/text_field.h"
#include "engine/formats/format.h"
#include "foundation/error_code.h"
#include "support/recording_painter.h"

namespace engine {

using support::Drawn;

// A client's services, a highlight that sets nothing, and a painter that writes down.
class FormatFixture : public testing::Test {
 protected:
  template <class Format = YcNodeFormat>
  Ref<Format> formatOf(std::u16string_view definition) {
    const Ref<Format> format = make<Format>(system.get());
    EXPECT_EQ(format->setLayoutDef(definition), Result::ok);
    return format;
  }

  static YcTextField& text(const YcFormat& format, std::u16string_view name) {
    // The cast to a reference throws if the field is of another kind, so a wrong definition shows
    // at once.
    return dynamic_cast<YcTextField&>(*format.getField(name));
  }

  DataRecord recordOf(std::initializer_list<std::u16string_view> entries) {
    const Ref<YcStoredDC> container = make<YcStoredDC>(system.get());
    int index = 0;
    // Entries are numbered from 0 in the order given, and a field's dataField refers to these
    // numbers.
    for (const std::u16string_view entry : entries) container->setStringValue(index++, entry);
    DataRecord record;
    record.set(0, container.get());
    return record;
  }

  // At the origin; what was drawn before is forgotten.
  TextCut draw(const YcFormat& format, const DataRecord* record = nullptr) {
    painter.drawn.clear();
    return format.draw({painter, {}, *hilite, record});
  }

  // Declared first, because the highlight and the painter are built with it and are destroyed
  // before it.
  const Ref<YcCmdSystem> system = make<YcCmdSystem>();
  const Ref<YcHilite> hilite = make<YcHilite>(system.get());
  Local<support::RecordingPainter> painter{system.get()};
};

}  // namespace engine
