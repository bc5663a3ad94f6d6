#pragma once

namespace foundation {
class ClassFactory;
}

namespace engine {

// Layer definitions, their objects and formats, bars and overlap bars.
void registerLayerClasses(foundation::ClassFactory& factory);

}  // namespace engine
