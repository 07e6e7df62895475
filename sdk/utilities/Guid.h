#pragma once

#include "base/Guid.h"

namespace Modules::General {

using Base::NewGuid;

} // namespace Modules::General
