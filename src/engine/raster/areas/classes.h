#pragma once

namespace foundation {
class ClassFactory;
}

namespace engine {

// Cells, band objects, annotations, boxes, and the band records of old files.
void registerAreaClasses(foundation::ClassFactory& factory);
// Containers, included graphics and user symbols.
void registerFreeObjectClasses(foundation::ClassFactory& factory);

}  // namespace engine
