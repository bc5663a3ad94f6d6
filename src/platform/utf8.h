#pragma once

#include <string>
#include <string_view>

namespace platform {

// Between UTF-16 and UTF-8. Unpaired surrogates and broken sequences become U+FFFD.
std::string toUtf8(std::u16string_view text);
std::u16string fromUtf8(std::string_view bytes);

}  // namespace platform
