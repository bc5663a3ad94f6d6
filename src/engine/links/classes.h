#pragma once

namespace foundation {
class ClassFactory;
}

namespace engine {

// Chart links, link types, ports and sections.
void registerLinkClasses(foundation::ClassFactory& factory);

}  // namespace engine
