#pragma once

namespace foundation {
class ClassFactory;
}

namespace engine {

// The nodes and links of legends.
void registerGraphClasses(foundation::ClassFactory& factory);

}  // namespace engine
