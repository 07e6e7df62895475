#pragma once

#include "ui/rewards/RewardView.h"

namespace Dodi {

/// Shows rewards at fixed places of a card, with a place and a look for each kind. Rewards without a place are not
/// shown.
class RewardItemPlacementProvider final : public Engine::Component {
public:
    /// Replaces the views that were there. `textMaterial` is for all texts; may be null.
    void CreateRewards(std::span<const RewardInfo> rewards, const std::shared_ptr<Engine::Material>& textMaterial = {});
    std::vector<Engine::Ref<RewardView>> Rewards() const { return views; }
    /// Uses this template in all places, instead of their own ones.
    void UseView(const Engine::Ref<RewardView>& view) { commonView = view; }
    /// Look of the card to which these places belong.
    const std::string& Id() const { return id; }

    void Describe(Base::Fields& f) override { FIELDS(f, id, placementData); }

private:
    struct RewardItemPlacementData {
        std::string rewardType, rewardSubType;            // parts of the names; empty = all
        Engine::Ref<Engine::SceneObject> parentPlacement; // inactive while it has no reward
        Engine::Ref<Engine::SceneObject> container;       // the part of it that has the views; null = itself
        Engine::Ref<RewardView> view;                     // a template
        // Text with the amount, in place of the texts of the views. "{0}" in it becomes the number, but not for times.
        Engine::Ref<Engine::Text> amount;
        std::optional<std::string> format; // text of the template
        void Describe(Base::Fields& f);
        void WriteAmount(const RewardInfo& reward, const std::string& usualText);
        bool Matches(const RewardInfo& reward) const {
            return reward.Type.find(rewardType) != std::string::npos &&
                   reward.Subtype.find(rewardSubType) != std::string::npos;
        }
    };

    std::string id;
    std::vector<RewardItemPlacementData> placementData; // the first one that takes a reward has it
    std::vector<Engine::Ref<RewardView>> views;
    Engine::Ref<RewardView> commonView;
};

} // namespace Dodi
