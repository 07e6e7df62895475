#pragma once

#include "base/DateTime.h"

#include <functional>

namespace Dodi {

/// Returns the time that a server has confirmed, in UTC.
using CheckedTime = std::function<Base::DateTime()>;

/// Returns false for dates before the game's release. A device whose battery was empty may show one until it reaches a
/// network.
inline bool IsClockSet(Base::DateTime now) { return now >= Base::DateTime(2026, 1, 1); }

} // namespace Dodi
