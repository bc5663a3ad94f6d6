/*
 * Joins the modules listed in web.inc into one script, starting at "gantt" and following import
 * lines depth first. A module is appended only when its last line has been read, by which time
 * those it imports have been appended, so their $ constants stand before the code that uses them.
 */
#include "control/web/page_script.h"

#include <algorithm>
#include <regex>
#include <set>
#include <sstream>
#include <string_view>

namespace gantt::detail {
namespace {

struct Module {
  std::string_view name;
  std::string_view content;
};

constexpr Module kModules[] = {
#include "web.inc"
};

class Joiner {
 public:
  std::string join(const std::string& entry) {
    add(entry, /*isEntry=*/true);
    return std::move(script_);
  }

 private:
  void add(const std::string& name, bool isEntry) {
    static const std::regex import("import (\\{.*\\}) from \"\\./(\\w+)\\.js\";");
    static const std::regex exported("export (?:const|class|function) (\\w+)");
    // Marked before its imports are followed, so a module that several others import is written
    // once.
    if (!added_.insert(name).second) return;
    const auto* const module = std::ranges::find(kModules, name + ".js", &Module::name);
    std::istringstream lines{std::string(module->content)};
    std::string body, exports;
    std::smatch found;
    for (std::string line; std::getline(lines, line);) {
      if (std::string_view(line).substr(0, line.find("//")).find_first_not_of(' ') ==
          std::string_view::npos) {
        continue;  // a comment, or nothing
      }
      if (std::regex_match(line, found, import)) {
        const std::string from = found[2];
        add(from, /*isEntry=*/false);
        // import {draw} from "./bars.js"; becomes const {draw} = $bars;
        line = "const " + found[1].str() + " = $" + from + ";";
      } else if (!isEntry && std::regex_search(line, found, exported)) {
        // "export function draw() {" puts "draw, " into the returned object. The entry isn't
        // wrapped and keeps its exports as they are.
        exports += found[1].str() + ", ";
        line.erase(0, std::string_view("export ").size());
      }
      body += line + '\n';
    }
    script_ +=
        isEntry ? body
                : "const $" + name + " = (() => {\n" + body + "return {" + exports + "};\n})();\n";
  }

  std::set<std::string> added_;
  std::string script_;
};

}  // namespace

const std::string& getPageScript() {
  static const std::string script = Joiner().join("gantt");
  return script;
}

}  // namespace gantt::detail
