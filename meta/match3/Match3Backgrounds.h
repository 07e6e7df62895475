#pragma once

#include "online/configs/RemoteFeaturesContainer.h"
#include "rooms/config/RoomType.h"

namespace Dodi {

/// Background for the levels of a room.
struct Match3BackgroundConfig {
    std::string Background; // address of a sprite
    Dodi::RoomType RoomType = Dodi::RoomType::None;
    void Describe(Base::Fields& f) { FIELDS(f, Background, RoomType); }
};

class Match3BackgroundsConfigDataCollection final
    : public ZephOnline::CollectionRemoteConfigsFor<Match3BackgroundsConfigDataCollection, Match3BackgroundConfig> {
public:
    /// Returns the address of a background. Rooms without their own have the first one; empty if there is none at all.
    std::string BackgroundOf(RoomType room) const;
};

/// Backgrounds for levels of a special type.
class Match3SpecialBackgroundsConfig final
    : public ZephOnline::RemoteConfigWithInstance<Match3SpecialBackgroundsConfig> {
public:
    std::string BankBackground; // for bank levels
    void Describe(Base::Fields& f) override;
};

} // namespace Dodi
