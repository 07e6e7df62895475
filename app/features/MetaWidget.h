#pragma once

#include "base/EnumNames.h"
#include "base/Fields.h"

#include <string>

namespace Dodi {

/// Side of the home screen on which a button stands. `Top` has room for one large button.
enum class MetaWidgetAlignment : std::int32_t { Left, Right, Top };
ENUM_NAMES(MetaWidgetAlignment, Left, Right, Top);

/// How a button is shown at home: not at all, locked, or open.
enum class MetaWidgetState : std::int32_t { Disabled, ActiveAndLocked, Active };
ENUM_NAMES(MetaWidgetState, Disabled, ActiveAndLocked, Active);

/// Button of a feature at home.
struct FeatureMetaWidgetConfig {
    std::string Prefab, Id;    // address of the template; name of the button
    std::int32_t Priority = 0; // the highest one stands at the top
    MetaWidgetAlignment Alignment = MetaWidgetAlignment::Left;
    std::string Link;             // "pinata": a link with "open=pinata" presses the button
    bool LinkOpensLocked = false; // the link works while the button is locked, too

    void Describe(Base::Fields& f) { FIELDS(f, Prefab, Id, Priority, Alignment, Link, LinkOpensLocked); }
};

} // namespace Dodi
