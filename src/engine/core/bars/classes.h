#pragma once

namespace foundation {
class ClassFactory;
}

namespace engine {

// Bar charts and their nodes.
void registerBarClasses(foundation::ClassFactory& factory);

}  // namespace engine
