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

/// What the player sees of them.
enum class RewardShow : std::uint8_t {
    UntilTaken, // they come, out of their chest if there is one, and stay until he touches them
    ForAMoment, // they leave as soon as they have come, and nothing else is seen
    Flight      // they only fly
};

/// What the player has just been paid, without notice to the counters: they follow when he sees it arrive.
struct PaidRewards {
    std::string titleTerm;
    std::vector<RewardInfo> rewards;
    /// The sprite of a chest or a box that he opens first. It may have a second one, with "Open" behind the name.
    std::string chest;
    /// Others follow, and the counters wait for them.
    bool hasMore = false;
    /// What comes after it pays them: the counters don't have them yet.
    bool isPaidLater = false;
    /// Of each reward, in place of the usual one; empty for that. There may be fewer.
    std::vector<std::string> pictures = {};
    std::string titleName = {}; // a term, too: "{0}" in the title
    std::string text = {};      // more about it
    RewardShow show = RewardShow::UntilTaken;
    /// The place in the world from which it comes: the button or the chest that was touched. None: it pops up, or flies
    /// from the middle of the screen.
    std::optional<Base::Vector3> from = {};
    /// Or what he has touched there: it begins as large as that, which is gone as soon as it is there.
    Engine::Ref<Engine::SceneObject> source = {};
    /// A template with a RewardsWindow: events have one with a face of its own.
    std::string window = "RewardsWindow";
    /// It has come: what it stood on may go.
    std::function<void()> landed = {};
    /// He has taken it, and all of it leaves so many seconds later. Also when there is nothing to see, but not when he
    /// leaves before.
    std::function<void()> taken = {};
    float leavesAfter = 0;
    /// So many others are still to be seen at home. The counter of the window begins without them.
    int coinsToCome = 0;
    bool hasOtherNews = false; // the window is worth a look without rewards, too
};

} // namespace Dodi
