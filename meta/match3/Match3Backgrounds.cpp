/*
 * Looks up the background for a room's levels and describes the remote fields of the special
 * backgrounds.
 */
#include "meta/match3/Match3Backgrounds.h"

#include <algorithm>

namespace Dodi {

std::string Match3BackgroundsConfigDataCollection::BackgroundOf(RoomType room) const {
    // Has to come first, because front() below needs at least one item.
    if (Items().empty()) return "";
    const auto found = std::ranges::find(Items(), room, &Match3BackgroundConfig::RoomType);
    return (found == Items().end() ? Items().front() : *found).Background;
}

void Match3SpecialBackgroundsConfig::Describe(Base::Fields& f) {
    BaseFeatureRemoteConfig::Describe(f);
    REMOTE_FIELDS(f, BankBackground);
}

} // namespace Dodi
