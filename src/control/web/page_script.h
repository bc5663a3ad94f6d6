#pragma once

#include <string>

namespace gantt::detail {

// The modules of web/ in one file, so that a page far away waits for one answer. Each lies in a
// function of its own, behind those that it imports. They keep to this form: an import or export
// stands on one line, at its start, and names what it means.
const std::string& getPageScript();

}  // namespace gantt::detail
