/*
 * Plays a reward animation built from copies of two templates: rows, and the rewards inside them.
 * Play() clears the last run, creates the copies at scale zero and puts their tweens into one
 * sequence, whose end calls Clear() again. The active state of the object doubles as the mark that
 * rewards are visible.
 */
#include "features/common/RewardFlyQueue.h"

#include "base/Text.h"
#include "engine/app/Log.h"
#include "engine/scene/Copy.h"
#include "engine/ui/CanvasGroup.h"

#include <algorithm>

namespace Dodi {

using Base::Vector3;

void RewardFlyQueue::Clear() {
    playing.Kill();
    for (const auto& floor : floors)
        if (floor) floor->DestroyNow();
    floors.clear();
    items.clear();
    Object().SetActive(false);
}

Engine::Sequence RewardFlyQueue::Play(std::span<const RewardInfo> rewards) {
    constexpr float ShownSize = 0.75f, RiseHeight = 260;
    Clear();
    Object().SetActive(true);
    for (std::size_t i = 0; i < rewards.size(); ++i) {
        if (!FindRewardSprite(rewards[i])) {
            Engine::Log::Error(Base::Format("Not found reward view for {0} {1}", rewards[i].Type, rewards[i].Subtype));
            break;
        }
        // A new row starts at each multiple of itemsByFloor: with 3, rewards 0, 3 and 6 open one.
        // The max() keeps the divisor from being zero.
        if (i % static_cast<std::size_t>(std::max(itemsByFloor, 1)) == 0)
            floors.emplace_back(&Engine::Copy(*floorTemplate, &Object()).Object());
        RewardView& view = Engine::Copy(*rewardView, floors.back().Get());
        view.Show(rewards[i]);
        view.Object().SetLocalScale(Vector3::Zero);
        items.emplace_back(&view.Object());
    }

    const AnimationConfig& config = animationConfig;
    playing = Engine::NewSequence();
    // The rise starts when the last reward has popped up, as all but the first share one delay:
    // with the default settings after 0.35 + 0.08 = 0.43 seconds, or 0.35 for a single reward.
    const float departure = config.showUp.duration + (items.size() > 1 ? config.showUp.delay : 0);
    for (std::size_t i = 0; i < items.size(); ++i) {
        Engine::SceneObject& item = *items[i];
        auto& group = item.GetOrAdd<Engine::CanvasGroup>();
        const float delayFactor = i == 0 ? 0 : 1;
        playing.Insert(
            config.showUp.delay * delayFactor,
            Engine::ScaleTo(item, Vector3::One * ShownSize, config.showUp.duration).SetEase(config.showUp.ease));
        playing.Insert(
            departure + config.flyUpMove.delay * delayFactor,
            Engine::MoveLocalBy(item, {0, RiseHeight, 0}, config.flyUpMove.duration).SetEase(config.flyUpMove.ease));
        playing.Insert(departure, Engine::FadeTo(group, 0, config.flyUpFade.duration).SetEase(config.flyUpFade.ease));
    }
    playing.TieTo(Object()).OnComplete([this] { Clear(); });
    return playing;
}

} // namespace Dodi
