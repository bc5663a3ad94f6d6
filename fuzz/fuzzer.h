#pragma once

#include <cstddef>
#include <cstdint>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// Each program of this folder defines two functions.
namespace fuzz {

// Sound files, as the project writes them.
std::vector<std::string> samples();
// Reads a file and uses what it holds. It may be refused, but must do no harm.
void use(std::string_view file);

inline std::string textOf(std::span<const std::byte> bytes) {
  return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

}  // namespace fuzz

extern "C" int LLVMFuzzerInitialize(int*, char***) {
  const char* const folder = std::getenv("FUZZ_SAMPLES");
  if (!folder) return 0;
  int number = 0;
  for (const std::string& sample : fuzz::samples()) {
    const std::string name = "sample" + std::to_string(++number);
    std::ofstream(std::filesystem::path(folder) / name, std::ios::binary) << sample;
  }
  return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  fuzz::use({reinterpret_cast<const char*>(data), size});
  return 0;
}
