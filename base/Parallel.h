#pragma once

#include <cstddef>
#include <functional>

namespace Base {

/// Calls `work(0)` … `work(count - 1)` on several threads, and returns when all calls have ended. `threadCount` = 0
/// uses all cores. Each thread takes `chunkSize` calls at a time; use more than 1 for short ones. Rethrows the first
/// exception at the end.
void InParallel(std::size_t count, const std::function<void(std::size_t)>& work, std::size_t threadCount = 0,
                std::size_t chunkSize = 1);

} // namespace Base
