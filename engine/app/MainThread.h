#pragma once

#include "base/Function.h"

namespace Engine {

/// Calls `call` at once on the main thread; from any other thread, at the start of the next frame.
void OnMainThread(std::function<void()> call);

} // namespace Engine
