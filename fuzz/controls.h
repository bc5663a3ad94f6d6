#pragma once

#include <gantt/gantt.h>

#include <algorithm>
#include <cctype>
#include <random>

#include "fuzz/fuzzer.h"
#include "support/control/plans.h"

// What the programs share that feed a whole control with texts.
namespace fuzz {

// Makes a control with a small plan, lets `load` add to it, and draws it in both arrangements.
inline void loadAndDraw(const gantt::YcConfigurationStorage& storage, const auto& load) try {
  gantt::YcGantt chart = support::smallPlan(storage);
  chart.YcErrorOccurred([](gantt::YcErrorOccurredEventArgs&) {});
  load(chart);
  chart.SetSize(600, 240);
  chart.RenderPng();
  chart.GroupNodes(true);
  chart.RenderPng();
} catch (const std::runtime_error&) {  // refused
}

// The same for a configuration, which is written again.
inline void loadAndDraw(const gantt::YcConfigurationStorage& storage) {
  loadAndDraw(storage, [](gantt::YcGantt& chart) { chart.ConfigurationStorage(); });
}

// Puts an extreme number in the place of one of the text's words or numbers, or another of them.
inline void replaceWord(std::string& text, std::minstd_rand& random) {
  constexpr const char* extremes[] = {
      "",      "0",      "1",       "2",          "3",          "7",           "-1",
      "-2",    "99",     "255",     "1969",       "2106",       "9999",        "10000",
      "65536", "-70000", "9999999", "2147483647", "4294967296", "-2147483648", "1e300",
      "nan",   "0.0001", "YES",     "NO"};
  const auto wordAt = [&](std::size_t at) {
    const auto isOfWord = [](unsigned char c) { return std::isalnum(c) || c == '_'; };
    std::size_t end = at;
    while (at > 0 && isOfWord(text[at - 1])) --at;
    while (end < text.size() && isOfWord(text[end])) ++end;
    return std::pair(at, end - at);
  };
  // In a line with a key it is the value that matters.
  const auto anyWord = [&] {
    const std::size_t at = random() % (text.size() + 1);
    const std::size_t next = text.find_first_of("=\n", at);
    return wordAt(next != text.npos && text[next] == '=' ? next + 1 : at);
  };
  const auto [otherAt, otherSize] = anyWord();
  const auto [at, size] = anyWord();
  text.replace(
      at, size,
      random() % 3 ? extremes[random() % std::size(extremes)] : text.substr(otherAt, otherSize));
}

}  // namespace fuzz

extern "C" std::size_t LLVMFuzzerMutate(std::uint8_t* data, std::size_t size, std::size_t room);

// A run takes long, and a changed byte mostly makes an unknown key. So most changes are those of
// whole words, and many at a time.
extern "C" std::size_t LLVMFuzzerCustomMutator(std::uint8_t* data, std::size_t size,
                                               std::size_t room, unsigned seed) {
  std::minstd_rand random(seed);
  if (random() % 3 == 0) return LLVMFuzzerMutate(data, size, room);
  std::string text(data, data + size);
  for (int left = 1 + random() % (2 + size / 500); left > 0; --left)
    fuzz::replaceWord(text, random);
  text.resize(std::min(text.size(), room));
  return std::ranges::copy(text, data).out - data;
}
