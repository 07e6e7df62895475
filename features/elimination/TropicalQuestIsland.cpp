/*
 * Computes where avatars stand on one island, and builds the tweens that move the island away and
 * throw avatars off it. Everything is measured from `middle`, the position of the island when
 * Created() ran, so poses can be set repeatedly without drifting. PlayHideAnimation() ends in the
 * position and turn that Show(true) sets, so a screen can play the one and later call the other
 * without a visible shift.
 */
#include "features/elimination/TropicalQuestIsland.h"

#include "base/Find.h"
#include "engine/motion/Moves.h"
#include "engine/ui/Image.h"
#include "widgets/Effects.h"
#include "widgets/TweenConfig.h"

#include <algorithm>

namespace Dodi {

using Base::Vector3;
using Engine::Ease;

TropicalQuestEventsScreenIsland::HideAnimation::HideAnimation() : ease(EaseCurve("OutBounce")) {}

void TropicalQuestEventsScreenIsland::HideAnimation::Describe(Base::Fields& f) {
    FIELDS(f, guestsRise, guestsFall, guestsTurn, way, turn, duration, ease, sound);
}

void TropicalQuestEventsScreenIsland::Describe(Base::Fields& f) {
    FIELDS(f, playerAvatarPosition, avatarPositions, looseAvatarPositions, hideAnimation);
}

std::vector<Vector3> TropicalQuestEventsScreenIsland::PlacesFor(int opponents, int dropping) const {
    std::vector<Vector3> firm, loose;
    // With 8 places, of which 2, 5 and 7 are loose, opponents = 6 and dropping = 2 give this: 2
    // and 5 are taken as loose, 7 stays empty, and the firm places are cut to 0, 1, 3 and 4. The
    // result is 0, 1, 3, 4, 2, 5.
    for (int i = 0; i < OpponentPlaceCount(); ++i) {
        const bool isLoose = dropping > 0 && Base::Contains(looseAvatarPositions, i);
        if (!isLoose || std::ssize(loose) < dropping)
            (isLoose ? loose : firm).push_back(middle + avatarPositions[static_cast<std::size_t>(i)]);
    }
    // If there are too few firm places, the remaining opponents stand in the middle.
    firm.resize(static_cast<std::size_t>(std::max(opponents - static_cast<int>(loose.size()), 0)), middle);
    firm.insert(firm.end(), loose.begin(), loose.end());
    return firm;
}

void TropicalQuestEventsScreenIsland::Show(bool isPassed) {
    Object().Get<Engine::Image>()->SetColor(isPassed ? Base::Color(0.62f, 0.68f, 0.8f) : Base::Color());
    Object().SetLocalPosition(middle + (isPassed ? hideAnimation.way : Vector3::Zero));
    Object().SetLocalEuler({0, 0, isPassed ? hideAnimation.turn : 0});
}

Engine::Tween TropicalQuestEventsScreenIsland::PlayHideAnimation() const {
    const HideAnimation& hide = hideAnimation;
    PlaySound(hide.sound);
    return Engine::NewSequence()
        .Insert(0, Engine::MoveLocalTo(Object(), middle + hide.way, hide.duration).SetEase(hide.ease))
        .Insert(0, Engine::Animate(Object(), &Engine::SceneObject::LocalEuler, &Engine::SceneObject::SetLocalEuler,
                                   Vector3(0, 0, hide.turn), hide.duration) // may be more than half a turn
                       .SetEase(hide.ease));
}

Engine::Tween TropicalQuestEventsScreenIsland::DropOut(Engine::SceneObject& avatar) const {
    constexpr float riseTime = 0.25f, fallTime = riseTime * 2;
    Engine::Sequence fall = Engine::NewSequence();
    fall.Append(Engine::MoveLocalBy(avatar, hideAnimation.guestsRise, riseTime).SetEase(Ease::OutQuad));
    fall.Append(Engine::MoveLocalBy(avatar, hideAnimation.guestsFall, fallTime).SetEase(Ease::InQuad));
    fall.Join(Engine::ScaleTo(avatar, Vector3::Zero, fallTime).SetEase(Ease::InQuad));
    fall.Insert(0, Engine::Over(riseTime + fallTime,
                                [target = Engine::Ref(&avatar), turn = hideAnimation.guestsTurn](float fraction) {
                                    // The angle follows from the fraction, so a turn of 360
                                    // degrees passes 180 halfway.
                                    if (target) target->SetLocalEuler({0, 0, turn * fraction});
                                }));
    return fall;
}

} // namespace Dodi
