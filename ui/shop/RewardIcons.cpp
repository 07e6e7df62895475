/*
 * Builds icons for rewards from a template, with a picture and an amount each, and finds the scene
 * object that is responsible for a type of reward.
 */
#include "ui/shop/RewardIcons.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/scene/Copy.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Text.h"
#include "engine/ui/Image.h"

#include <algorithm>

namespace Dodi {

using Engine::App;
using Engine::SceneObject;

void SetupRewardItemControl(SceneObject& icon, const RewardInfo& reward) {
    const auto config = App().content.Load<RewardViewConfig>("shop/RewardViewConfig");
    const std::string name = reward.Type + " " + reward.Subtype;
    // The key is type and subtype with a space between them. Without a config, the iterator is
    // only a placeholder and is never compared.
    const auto view = config ? config->views.find(name) : decltype(config->views.end())();
    if (config && view != config->views.end())
        icon.FindDescendant("Icon")->Get<Engine::Image>()->SetSprite(view->second);
    else
        Engine::Log::Error("There is no picture for the reward " + name);
    icon.FindDescendant("Text")->Get<Engine::Text>()->SetText(AmountText(reward));
}

std::vector<SceneObject*> ShowRewards(SceneObject& parent, std::span<const RewardInfo> rewards, const char* view) {
    while (parent.ChildCount()) parent.Child(0).DestroyNow();
    std::vector<SceneObject*> icons;
    const auto original = App().content.Load<SceneObject>(view);
    if (!original) return icons;
    for (const RewardInfo& reward : rewards) {
        icons.push_back(&Engine::Copy(*original, &parent));
        SetupRewardItemControl(*icons.back(), reward);
    }
    return icons;
}

RewardTarget* RewardTarget::Find(const RewardInfo& reward) {
    // The first target that lists the type wins, whatever the subtype is. Callers must expect
    // null.
    for (RewardTarget* target : App().scenes.FindAll<RewardTarget>())
        if (std::ranges::count(target->rewardTypes, reward.Type)) return target;
    return nullptr;
}

} // namespace Dodi
