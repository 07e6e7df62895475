#pragma once

#include "app/economy/RewardEnroller.h"
#include "engine/content/Config.h"
#include "engine/drawing/Sprite.h"
#include "engine/scene/Component.h"
#include "ui/rewards/RewardView.h"

namespace Dodi {

/// How rewards look: pictures by type and subtype, "Lives Infinity".
class RewardViewConfig final : public Engine::Config {
public:
    std::map<std::string, std::shared_ptr<Engine::Sprite>> views;
    void Describe(Base::Fields& f) override { f("views", views); }
};

/// Shows a reward on an icon such as "ui/Reward".
void SetupRewardItemControl(Engine::SceneObject& icon, const RewardInfo& reward);
/// A new icon for each, in place of all that the parent holds.
std::vector<Engine::SceneObject*> ShowRewards(Engine::SceneObject& parent, std::span<const RewardInfo> rewards,
                                              const char* view = "ui/Reward");

/// A place on the screen to which rewards fly: a counter, or the button of the next level.
class RewardTarget final : public Engine::Component {
public:
    std::vector<std::string> rewardTypes;

    /// Null when there is none to be seen.
    static RewardTarget* Find(const RewardInfo& reward);
    void Describe(Base::Fields& f) override { f("rewardTypes", rewardTypes); }
};

} // namespace Dodi
