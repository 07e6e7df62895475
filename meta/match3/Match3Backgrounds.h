#pragma once

#include "online/configs/RemoteFeaturesContainer.h"
#include "rooms/config/RoomType.h"

namespace Dodi {

/// Where the levels of a room are played.
struct Match3BackgroundConfig {
    std::string Background; // a sprite
    Dodi::RoomType RoomType = Dodi::RoomType::None;
    void Describe(Base::Fields& f) { FIELDS(f, Background, RoomType); }
};

class Match3BackgroundsConfigDataCollection final
    : public ZephOnline::CollectionRemoteConfigsFor<Match3BackgroundsConfigDataCollection, Match3BackgroundConfig> {
public:
    /// The first one stands for rooms without their own. Empty where there is none.
    std::string BackgroundOf(RoomType room) const;
};

/// Where levels are played that are none of a room's.
class Match3SpecialBackgroundsConfig final
    : public ZephOnline::RemoteConfigWithInstance<Match3SpecialBackgroundsConfig> {
public:
    std::string BankBackground; // where a bank is robbed
    void Describe(Base::Fields& f) override;
};

} // namespace Dodi
