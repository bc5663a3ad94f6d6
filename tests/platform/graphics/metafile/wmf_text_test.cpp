#include "platform/graphics/metafile/wmf/wmf_text.h"

#include <gtest/gtest.h>

namespace platform {
namespace {

// Some code pages can join a mark to the letter before it, and so hold the last one back.
TEST(WmfText, KeepsAllLetters) {
  for (const std::u16string_view text :
       {u"Task", u"ש", u"שלום", u"Việt", u"Đà", u"مهمة", u"Ελλάδα", u"工事"}) {
    const WmfText encoded = encodeWmfText(text);
    EXPECT_TRUE(decodeWmfText(encoded) == text) << int{encoded.charset} << ' ' << encoded.bytes;
  }
}

}  // namespace
}  // namespace platform
