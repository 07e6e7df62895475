#pragma once

#include "base/DateTime.h"

#include <functional>

namespace Dodi {

/// Returns the time that a server has confirmed, in UTC.
using CheckedTime = std::function<Base::DateTime()>;

} // namespace Dodi
