#pragma once

#include "base/Function.h"

namespace Engine {

/// Whoever listens to a signal does so on the main thread: from any other, `call` comes with the next frame.
void OnMainThread(std::function<void()> call);

} // namespace Engine
