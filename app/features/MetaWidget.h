#pragma once

#include "base/EnumNames.h"
#include "base/Fields.h"

#include <string>

namespace Dodi {

/// A side of the room. Above it there is place for one that is large.
enum class MetaWidgetAlignment : std::int32_t { Left, Right, Top };
ENUM_NAMES(MetaWidgetAlignment, Left, Right, Top);

/// How a button stands at home: not at all, with a lock, or open.
enum class MetaWidgetState : std::int32_t { Disabled, ActiveAndLocked, Active };
ENUM_NAMES(MetaWidgetState, Disabled, ActiveAndLocked, Active);

/// The button of a feature, and where it stands at home.
struct FeatureMetaWidgetConfig {
    std::string Prefab, Id;    // the address of its template, and what it is known by
    std::int32_t Priority = 0; // the highest stands above
    MetaWidgetAlignment Alignment = MetaWidgetAlignment::Left;
    std::string Link;             // "pinata": who comes by a link with "open=pinata" presses it
    bool LinkOpensLocked = false; // also before it is announced: the event has something to say

    void Describe(Base::Fields& f) { FIELDS(f, Prefab, Id, Priority, Alignment, Link, LinkOpensLocked); }
};

} // namespace Dodi
