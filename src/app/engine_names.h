#pragma once

#include "app/base/texts/text.h"
#include "app/base/watched.h"
#include "foundation/core/guards.h"
#include "vocabulary/attribute.h"
#include "wrapper/fwd.h"

// The application speaks of the engine in the words of the wrapper and of the vocabulary.
namespace app {

using namespace vocabulary;
using namespace wrapper;

using foundation::OnExit;
using foundation::Restore;

}  // namespace app
