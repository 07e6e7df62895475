#pragma once

#include "ui/rewards/RewardView.h"

namespace Dodi {

/// Where each kind of reward stands on a card, and how it looks there. What has no place is not shown.
class RewardItemPlacementProvider final : public Engine::Component {
public:
    /// In place of what was there. The material is for all that is written; may be missing.
    void CreateRewards(std::span<const RewardInfo> rewards, const std::shared_ptr<Engine::Material>& textMaterial = {});
    std::vector<Engine::Ref<RewardView>> Rewards() const { return views; }
    /// A template, in place of those of all places.
    void UseView(const Engine::Ref<RewardView>& view) { ownView = view; }
    /// The look of a card to which these places belong.
    const std::string& Id() const { return id; }

    void Describe(Base::Fields& f) override { FIELDS(f, id, placementData); }

private:
    struct RewardItemPlacementData {
        std::string rewardType, rewardSubType;            // a part of the names; empty ones take all
        Engine::Ref<Engine::SceneObject> parentPlacement; // only there when something is in it
        Engine::Ref<Engine::SceneObject> container;       // its part that has the views; none: itself
        Engine::Ref<RewardView> view;                     // a template
        // Says it for all of them; the views have no text then. Of what is counted "{0}" in it becomes the number.
        Engine::Ref<Engine::Text> amount;
        std::optional<std::string> format; // as its template has it
        void Describe(Base::Fields& f);
        void Say(const RewardInfo& reward, const std::string& usual);
        bool Takes(const RewardInfo& reward) const {
            return reward.Type.find(rewardType) != std::string::npos &&
                   reward.Subtype.find(rewardSubType) != std::string::npos;
        }
    };

    std::string id;
    std::vector<RewardItemPlacementData> placementData; // the first that takes a reward has it
    std::vector<Engine::Ref<RewardView>> views;
    Engine::Ref<RewardView> ownView;
};

} // namespace Dodi
