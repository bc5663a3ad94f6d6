// How long it takes to arrange texts, as every cell and bar of a chart asks for.

#include <string>
#include <thread>
#include <vector>

#include "bench/growth.h"
#include "platform/graphics/text/text_layout.h"

namespace {

using namespace platform;

constexpr int texts = 100'000;

// Each thread arranges many texts, at first of 14 characters, then of 28.
void arrange(const char* name, std::u16string_view pattern, const RectF& box, int threads = 1) {
  const Font font = Font::make(u"Arial", 12);
  bench::growth(name, 14 * texts, [=](int characters) {
    std::u16string text;
    while (text.size() < static_cast<std::size_t>(characters / texts)) text += pattern;
    text.resize(static_cast<std::size_t>(characters / texts));
    return [=] {
      std::vector<std::thread> running;
      for (int i = 0; i < threads; ++i) {
        running.emplace_back([&] {
          TextLayout layout;
          for (int n = 0; n < texts; ++n) layout.arrange(text, font, box);
        });
      }
      for (std::thread& thread : running) thread.join();
    };
  });
}

}  // namespace

int main() {
  arrange("100,000 texts measured", u"Task 17 ", {});
  arrange("the same by 8 threads, each", u"Task 17 ", {}, 8);
  arrange("wrapped after 7 characters", u"Task 17 ", {0, 0, 50, 0});
  arrange("Hebrew", u"משימה 17 ", {});
}
