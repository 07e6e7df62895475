#pragma once

#include <cstddef>
#include <functional>

namespace Base {

/// Calls `work(0)` to `work(count - 1)` on all cores, or on so many threads; of small things each takes some at once.
/// The first exception is thrown again at the end.
void InParallel(std::size_t count, const std::function<void(std::size_t)>& work, std::size_t threads = 0,
                std::size_t atOnce = 1);

} // namespace Base
