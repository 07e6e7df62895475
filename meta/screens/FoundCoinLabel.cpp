#include "meta/screens/FoundCoinLabel.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/text/Text.h"
#include "engine/ui/UiMoves.h"
#include "widgets/Effects.h"

namespace Dodi {

void FoundCoinLabel::Describe(Base::Fields& f) {
    FIELDS(f, countText, coin, sound, appearDuration, textMoveDelay, textMoveDuration, fadeOutDelay, fadeOutDuration,
           endScale, textMoveOffset);
}

void FoundCoinLabel::Show(Engine::SceneObject& screen, Base::Vector3 where, int count, bool withCoin) {
    const auto original = Engine::App().content.Load<FoundCoinLabel>("meta/FoundCoinLabel");
    if (!original) return;
    FoundCoinLabel& label = Engine::Copy(*original, &screen);
    label.Object().SetPosition(where);
    label.Object().SetPosition(where + where - label.coin->Position()); // it stands above the coin
    label.countText->SetAlpha(0);
    Engine::CallAfter(StartDelay, label, [&label, count, withCoin] { label.Play(count, withCoin); });
}

void FoundCoinLabel::Play(int count, bool withCoin) {
    PlaySound(sound);
    coin->SetActive(withCoin);
    if (withCoin) PlayEffect("ui/Sparks", *coin);
    countText->SetText(Base::Format("+{0}", count));
    Engine::Sequence way = Engine::NewSequence();
    way.Insert(0, Engine::PopIn(Object(), appearDuration, endScale));
    way.Insert(0, Engine::FadeTo(*countText, 1, appearDuration));
    way.Insert(textMoveDelay,
               Engine::MoveLocalBy(Object(), textMoveOffset, textMoveDuration).SetEase(Engine::Ease::OutSine));
    way.Insert(fadeOutDelay, Engine::FadeTo(*countText, 0, fadeOutDuration));
    way.Insert(fadeOutDelay, Engine::ScaleTo(*coin, {}, fadeOutDuration).SetEase(Engine::Ease::InBack));
    way.Append([this] { Object().Destroy(); }).TieTo(Object());
}

} // namespace Dodi
