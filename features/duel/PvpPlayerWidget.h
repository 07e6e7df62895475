#pragma once

#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"
#include "engine/time/Routine.h"
#include "features/leaderboards/LeaderboardList.h"
#include "widgets/TweenConfig.h"

namespace Engine {
class Button;
class Graphic;
class Image;
class Text;
} // namespace Engine

namespace Dodi {

class IPlayer;

/// Lets everything below it fade into the dark, so that something else stands out.
class PvpGraphicFader final : public Engine::Component {
public:
    /// From 0, which is as it was, to 1. Each ends the one before, also while that still waits.
    void SetFade(float amount);
    Engine::Tween FadeTo(float amount, float delay = 0);
    void Describe(Base::Fields& f) override;

private:
    struct Faded {
        Engine::Ref<Engine::Graphic> graphic;
        Base::Color color;
    };
    void Apply(float amount);
    void FadeMaterialOf(Engine::Graphic& graphic) const;

    Base::Color fadeColor{0, 0, 0, 1};
    bool isUnderlayColor = false, isLocalLighting = false; // of the letters, from these on
    Base::Color normalUnderlayColor = Base::Color::White, normalLocalLighting = Base::Color::White;
    TweenConfig fadeIn{0.25f, "Linear"}, fadeOut{0.13f, "Linear"};
    std::vector<Faded> graphics;
    float fade = 0;
    Engine::Tween fading;
};

/// One side of a duel: who it is, and how much health he has left.
class PvpPlayerWidget final : public Engine::Component {
public:
    void Show(const IPlayer& player);
    /// Somebody who is still to be found.
    void ShowStranger();
    /// The number on the bar is a secret until the duel begins, and pops up then.
    void HideHp() const;
    void RevealHp() const;

    int Hp() const { return hp; }
    /// At once. Nobody has less than nothing.
    void SetHp(int newHp, int maxHp);
    /// The bar runs there, and the number counts.
    Engine::Tween ChangeHp(int newHp, int maxHp);
    /// He is well again. How well is a secret until the next duel begins.
    void Heal();
    /// So is whoever comes next, but nobody hears or feels it.
    void Refill(bool isFelt = false);

    /// Faces rush by.
    Engine::Routine Search();
    /// One of them stays.
    void Reveal();
    /// Struck by a lightning.
    Engine::Routine Strike(int newHp, int maxHp);

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    /// How an opponent is looked for: his frame shakes while faces rush by. Seconds, and units of the canvas.
    struct SearchConfig {
        int AvatarFrameShakesCount = 24;
        float AvatarFrameShakesRate = 0.08f, AvatarFrameShakesAmplidute = 7;
        float SpinDistance = 9; // lengths of the strip of faces
        TweenConfig finalFlash{0.5f, "OutQuad"}, finalShake{0.45f}, appearCounter{0.45f, "OutBounce"};
        float FinalShakeAmplitude = 1.3f;
        void Describe(Base::Fields& f);
    };
    void ScrollFaces(float way);
    void ShowNextFace();
    Engine::Tween FillHp(float share, std::function<void()> moved);

    Engine::Ref<PlayerFace> face;
    Engine::Ref<Engine::Button> faceButton; // leads to his profile
    Engine::Ref<Engine::Text> playerName, hpAmountText;
    Engine::Ref<Engine::Image> hpFillImage, flash, lightning;
    Engine::Ref<Engine::SceneObject> nameRoot;
    bool hidesName = false; // of a stranger
    Engine::Ref<Engine::SceneObject> blurredSpin, strip;
    std::vector<Engine::Ref<Engine::Image>> passing; // opponents, between those that are too fast to be seen
    std::vector<std::string> unseen;                 // faces that have not passed yet
    int shownRound = 0;
    SearchConfig search;
    TweenConfig changeHp{0.3f, "OutExpo"};
    float changeHpDelay = 1.45f; // from when the lightning is heard
    std::string strikeSound = "arena_duel_lightning_damage", fallSound = "arena_hp_decrease";
    std::string appearCounterVfx = "ui/Sparks";

    PlayerNameText nameText;
    LeaderboardPlayerResultInfo info;
    int hp = 0;
    Engine::Tween change; // of the health
    Base::Connection click;
};

/// What both sides have, and a bar between them.
class DuelScoreWidget final : public Engine::Component {
public:
    /// The bar runs to the player's share: from its middle at first, and then from where it is.
    Engine::Tween Show(int player, int opponent, float share);
    /// What the player has of all points. Nobody's side disappears.
    float ShareOf(int player, int opponent) const;
    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::Text> playerText, opponentText;
    Engine::Ref<Engine::Image> playerSlider;
    TweenConfig ScoreBarFill{0.8f, "OutBack"};
    float customMinPortion = 0.25f; // of the bar, for the weaker side
    float smallestScale = 1;        // of the lower score
    bool hasBegun = false;
};

} // namespace Dodi
