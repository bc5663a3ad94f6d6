#pragma once

// How the engine names itself to callers and in files.
namespace api::version {

inline constexpr char product[] = "Mirovant";
inline constexpr char name[] = "Version 5.5";
inline constexpr char date[] = "08.09.2015";
inline constexpr char build[] = "3306";

}  // namespace api::version
