#pragma once

#include "app/economy/RewardEnroller.h"
#include "engine/scene/Component.h"

#include <string>
#include <vector>

namespace Dodi {

/// A place on the screen to which rewards fly: a counter, or the button of the next level.
class RewardTarget final : public Engine::Component {
public:
    std::vector<std::string> rewardTypes;

    /// Null when there is none to be seen.
    static RewardTarget* Find(const RewardInfo& reward);
    void Describe(Base::Fields& f) override { f("rewardTypes", rewardTypes); }
};

} // namespace Dodi
