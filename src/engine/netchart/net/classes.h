#pragma once

namespace foundation {
class ClassFactory;
}

namespace engine {

// Net charts, their nodes and frames, and the layouters that callers can make.
void registerNetClasses(foundation::ClassFactory& factory);

}  // namespace engine
