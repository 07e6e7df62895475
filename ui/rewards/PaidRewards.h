#pragma once

#include "app/economy/RewardEnroller.h"
#include "base/Math.h"
#include "engine/scene/Ref.h"

#include <functional>
#include <optional>

namespace Engine {
class SceneObject;
}

namespace Dodi {

/// How rewards are shown.
enum class RewardShow : std::uint8_t {
    UntilTaken, // they appear, out of their chest if there is one, and stay until the player touches them
    ForAMoment, // they appear and leave at once, and nothing else is shown
    Flight      // they only fly to their targets
};

/// Rewards for a RewardsWindow, and how it shows them. The player must have got them just before, without a notice to
/// the counters: a counter changes when its reward arrives on the screen.
struct PaidRewards {
    std::string titleTerm;
    std::vector<RewardInfo> rewards;
    /// Address of the sprite of a chest or box that the player opens first. There may be a second sprite, with "Open"
    /// behind the name.
    std::string chest;
    /// More rewards follow, and the counters wait for them.
    bool hasMore = false;
    /// The player gets the rewards only afterwards: their coins are not included in the balance yet.
    bool isPaidLater = false;
    /// The player has got the coins earlier, and the counters include them already: they disappear where they are.
    bool areCoinsCounted = false;
    /// Addresses of own pictures for the rewards, in their order. Empty or missing ones mean the usual picture.
    std::vector<std::string> pictures = {};
    std::string titleName = {}; // key of a text that replaces "{0}" in the title
    std::string text = {};      // shown below the title
    RewardShow show = RewardShow::UntilTaken;
    /// Place in the world from which the rewards come: the button or the chest that was touched. Nullopt: they pop up,
    /// or fly from the middle of the screen.
    std::optional<Base::Vector3> from = {};
    /// Object from which the rewards come, in place of `from`. They begin with its size, and it is hidden then.
    Engine::Ref<Engine::SceneObject> source = {};
    /// Template with a RewardsWindow. Events have one with a look of their own.
    std::string window = "RewardsWindow";
    /// Called when the rewards or their chest have arrived in the window, so that their source can be removed. Only
    /// with RewardShow::UntilTaken.
    std::function<void()> onLanded = {};
    /// Called when the player has taken the rewards; they leave `leaveDelay` seconds later. Also called if there is
    /// nothing to show, but not if the window is closed before.
    std::function<void()> onTaken = {};
    float leaveDelay = 0;
    /// Coins that will be shown at home later. The counter of the window begins without them.
    int pendingCoins = 0;
    bool showsWithoutRewards = false; // shows the window without rewards, too
};

} // namespace Dodi
