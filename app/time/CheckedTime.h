#pragma once

#include "base/DateTime.h"

#include <functional>

namespace Dodi {

/// The time as a server has confirmed it, in UTC.
using CheckedTime = std::function<Base::DateTime()>;

} // namespace Dodi
