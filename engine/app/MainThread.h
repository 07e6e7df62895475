#pragma once

#include "base/Function.h"

namespace Engine {

/// Calls `call` on the main thread: at once if that is the present thread, otherwise at the start of the next frame.
/// Without an application, calls it at once on any thread.
void OnMainThread(std::function<void()> call);

} // namespace Engine
