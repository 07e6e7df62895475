#pragma once

#include "base/EnumNames.h"

namespace Modules::General {

enum class AndroidTarget { None, GooglePlay, Amazon, Samsung, Huawei };
ENUM_NAMES(AndroidTarget, None, GooglePlay, Amazon, Samsung, Huawei);

/// The store for which this build is made.
class PlatformInfo {
public:
    static constexpr General::AndroidTarget AndroidTarget() { return General::AndroidTarget::GooglePlay; }
};

} // namespace Modules::General
