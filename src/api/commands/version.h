#pragma once

#include <string>

// How the engine names itself to callers and in files.
namespace api::version {

inline const std::string product = "Mirovant";
inline const std::string name = "Version 5.5";
inline const std::string date = "08.09.2015";
inline const std::string build = "3306";

}  // namespace api::version
