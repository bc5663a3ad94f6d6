#pragma once

#include <dlfcn.h>

#include <array>
#include <cstdint>
#include <functional>
#include <stdexcept>
#include <string>
#include <vector>

#include "planning-engine/engine_api.h"

// Rows of numbers, each in memory of its own, so that the sanitizer sees every step over an end.
template <class T>
class Table {
 public:
  Table(int rows, int columns)
      : cells_(static_cast<std::size_t>(rows), std::vector<T>(static_cast<std::size_t>(columns))) {
    for (auto& row : cells_) rows_.push_back(row.data());
  }
  Table(Table&&) = default;
  Table& operator=(Table&&) = default;

  T* operator[](int row) { return rows_.at(static_cast<std::size_t>(row)); }
  T** rows() { return rows_.data(); }

 private:
  std::vector<std::vector<T>> cells_;
  std::vector<T*> rows_;
};

// A function or text of the engine's library, found as a caller finds it.
template <class T>
T* fromEngine(const char* name) {
  static void* const library = ::dlopen(TARVUS_FILE, RTLD_NOW | RTLD_LOCAL);
  void* const found = library != nullptr ? ::dlsym(library, name) : nullptr;
  if (found == nullptr) throw std::runtime_error(::dlerror());
  return reinterpret_cast<T*>(found);
}

// The arrays of one call, of exactly the sizes that the engine may use. Resource i has column i;
// all have 100 in every period. Tasks have quantity 1 and are planned forward, in all periods.
struct Workshop {
  struct Sizes {
    int tasks = 1;
    int operations = 1;
    int resources = 1;
    int periods = 5;
    int links = 0;
    int materials = 0;
  };
  struct Message {
    int32_t code;
    std::array<int32_t, 21> words;
  };

  explicit Workshop(const Sizes& sizes);

  // Appends an operation of the task, for a resource.
  int32_t* add(int task, int resource, int load);
  void link(int predecessor, int successor, int type = 0, int lag = 0);

  void plan();

  // Bookings of a task in the order of the reports, as "resource column: period load, ...".
  std::string bookings(int task) const;
  // Free capacity of a resource, in all periods.
  std::string free(int resource);
  std::vector<Message> messages(int code) const;
  int status(int task) { return static_cast<int>(tasks[task][planning::TaskColumn::status]); }

  Sizes sizes;
  std::vector<double> params = std::vector<double>(153);
  std::vector<int32_t> controlBlock = std::vector<int32_t>(2601);
  Table<double> tasks;
  Table<int32_t> operations;
  Table<int32_t> resources;
  Table<float> calendars;
  Table<double> results;
  Table<double> requirements;  // pairs for all materials
  Table<double> stocks;
  Table<int32_t> links;
  Table<double> stockInfos;
  Table<double> coverage{1, 14};
  std::function<void(Workshop&, const Message&)> onMessage;
  std::vector<Message> received;
  bool keepsMessages = true;  // off: for measurements

 private:
  int operationCount_ = 0;
  int linkCount_ = 0;
};
