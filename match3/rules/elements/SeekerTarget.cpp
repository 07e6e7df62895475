/*
 * Tracks what an object is worth to seekers as a layer index, and limits how many seekers may be
 * on their way to it. One of the Follow or BeginWith methods starts a component by setting its
 * validator and first layer; hits then move the layer through SetLayer() or ShowNextLayer(). The
 * count of seekers lives in the validator's callback, so all who share a validator share the
 * count.
 */
#include "match3/rules/elements/SeekerTarget.h"

#include "match3/rules/elements/Health.h"
#include "match3/rules/elements/Parameters.h"
#include "puzzle/game/StateDigest.h"

namespace Puzzle::Match3 {

std::shared_ptr<RichSeekerLayerValidator>
RichSeekerLayerValidator::ForHealth(const IHealthCellObjectComponent& health) {
    // Counts its own calls: each one stands for one more seeker on its way. The count starts again when the health has
    // changed.
    return std::make_shared<RichSeekerLayerValidator>(*health.Owner(),
                                                      [&health, hits = 0, lastHealth = health.Health()](int) mutable {
                                                          // With health 3, the first two calls return true and
                                                          // the third false. After a hit that leaves 2, the
                                                          // count restarts and the next call tests 1 < 2. The
                                                          // argument is ignored. `health` is held by
                                                          // reference, so the component must outlive the
                                                          // calls.
                                                          if (lastHealth != health.Health()) hits = 0;
                                                          lastHealth = health.Health();
                                                          return ++hits < lastHealth;
                                                      });
}

std::vector<CellPosition> RichSeekerLayerValidator::GetAllCellPosition() const {
    const ICellObject& wholeObject = object.Whole();
    std::vector<CellPosition> positions;
    const auto add = [&](const ICellObject& part) {
        // Parts that are in no cell at the moment are left out, so the list can be empty.
        if (part.Owner()) positions.push_back(part.Owner()->Position());
    };
    add(wholeObject);
    for (const ICellObject* part : wholeObject.Slaves()) add(*part);
    return positions;
}

void IRichSeekerTargetCellObjectComponent::FollowHealth() {
    const auto* health = Owner()->GetComponent<IHealthCellObjectComponent>();
    if (!health) return;
    Validator = RichSeekerLayerValidator::ForHealth(*health);
    SetLayer(health->Health() - 1);
    // Each hit leads one layer down. PredictLayer() counts upwards all the same: `direction` stays 1.
    damageConnection = health->DamageApplied.Subscribe([this](auto&...) { SetLayer(layer - 1); });
}

void IRichSeekerTargetCellObjectComponent::FollowHits() {
    const auto* health = Owner()->GetComponent<IHealthCellObjectComponent>();
    if (!health) return;
    BeginWithLastLayer(RichSeekerLayerValidator::ForHealth(*health));
    damageConnection = health->DamageApplied.Subscribe([this](auto&...) { ShowNextLayer(); });
}

void IRichSeekerTargetCellObjectComponent::BeginWithLastLayer(
    std::shared_ptr<const RichSeekerLayerValidator> validator) {
    Validator = std::move(validator);
    direction = -1;
    // Without the parameter, the layer stays as it is. An empty list gives -1, which SetLayer()
    // raises to 0; the cast comes first because the size is unsigned.
    if (const auto* parameter = Owner()->TryGetParameter<RichSeekerTargetFeatureParameter>())
        SetLayer(static_cast<int>(parameter->Data.size()) - 1);
}

void IRichSeekerTargetCellObjectComponent::BeginWithFirstLayer(
    std::shared_ptr<const RichSeekerLayerValidator> validator) {
    Validator = std::move(validator);
    direction = 1;
    SetLayer(0);
}

int IRichSeekerTargetCellObjectComponent::PredictLayer(int hits, int lastLayer) const {
    if (!Validator) return layer;
    // From layer 2 with direction -1, one hit predicts layer 1. Three hits would give -1, which is
    // outside the list, so the answer stays 2.
    const int predicted = layer + hits * direction;
    return predicted >= 0 && predicted <= lastLayer ? predicted : layer;
}

void IRichSeekerTargetCellObjectComponent::AddState(StateDigest& digest) const {
    digest.Add(layer);
    digest.Add(Priority);
}

} // namespace Puzzle::Match3
