#pragma once

#include "engine/core/attribute.h"

namespace engine {
class YcFmtLeaf;
}

namespace api {

// Sets or reads an attribute of a text, symbol or legend field; the call's context is its format.
// An attribute that only other kinds of fields have is wrongFieldKind. A change that needs a new
// layout marks the format for it.
int accessField(engine::YcFmtLeaf& field, const engine::Call& call);

// Whether the call is for an attribute that fields of all kinds have.
bool isCommonFieldAttribute(const engine::Call& call);

}  // namespace api
