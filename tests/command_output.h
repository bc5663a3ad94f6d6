/*
 * Runs a shell command through a pipe and returns everything it writes, reading until the pipe
 * ends.
 */
#pragma once

#include <stdio.h>

#include <memory>
#include <string>

// What a shell command prints, errors included.
inline std::string outputOf(const std::string& command) {
  const std::unique_ptr<FILE, int (*)(FILE*)> pipe(::popen((command + " 2>&1").c_str(), "r"),
                                                   ::pclose);
  std::string output;
  // c is an int so that a byte 0xFF is not taken for EOF.
  for (int c = ::fgetc(pipe.get()); c != EOF; c = ::fgetc(pipe.get())) {
    output += static_cast<char>(c);
  }
  return output;
}
