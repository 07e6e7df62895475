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

/// Dims everything below its object, so that something else stands out.
class PvpGraphicFader final : public Engine::Component {
public:
    /// From 0 (normal) to 1. Each call ends the previous animation, even if that is still delayed.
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
    bool isUnderlayColor = false, isLocalLighting = false; // texts: also changes these colours
    Base::Color normalUnderlayColor = Base::Color::White, normalLocalLighting = Base::Color::White;
    TweenConfig fadeIn{0.25f, "Linear"}, fadeOut{0.13f, "Linear"};
    std::vector<Faded> graphics;
    float fade = 0;
    Engine::Tween fading;
};

/// One side of a duel: face, name and health.
class PvpPlayerWidget final : public Engine::Component {
public:
    void Show(const IPlayer& player);
    /// Shows an opponent who is not found yet.
    void ShowStranger();
    /// Hides the number on the health bar until the duel begins.
    void HideHp() const;
    void RevealHp() const;

    int Hp() const { return hp; }
    /// Changes the health at once. Values below 0 count as 0.
    void SetHp(int newHp, int maxHp);
    /// Animates the bar and the number.
    Engine::Tween ChangeHp(int newHp, int maxHp);
    /// Refills the bar, and hides the number until the next duel begins.
    void Heal();
    /// Refills the bar without a sound.
    void Refill(bool hasHaptics = false);

    /// Animation of the search: faces rush by.
    Engine::Routine Search();
    /// Ends the search with the face of the opponent.
    void Reveal();
    /// Lets a cloud gather. Its lightning strikes when the health falls.
    Engine::Routine Strike(int newHp, int maxHp);

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    /// Animation of the search: the frame shakes while faces rush by. In seconds, and in units of the canvas.
    struct SearchConfig {
        float AvatarFrameShakesCount = 24, AvatarFrameShakesRate = 0.08f, AvatarFrameShakesAmplidute = 7;
        float SpinDistance = 9; // in lengths of the strip of faces
        TweenConfig finalFlash{0.5f, "OutQuad"}, finalShake{0.45f}, appearCounter{0.45f, "OutBounce"};
        float FinalShakeAmplitude = 1.3f;
        void Describe(Base::Fields& f);
    };
    void ScrollFaces(float distance);
    void ShowNextFace();
    Engine::Tween FillHp(float fraction, std::function<void()> onChanged);

    Engine::Ref<PlayerFace> face;
    Engine::Ref<Engine::Button> faceButton; // opens the profile
    Engine::Ref<Engine::Text> playerName, hpAmountText;
    Engine::Ref<Engine::Image> hpFillImage, flash, lightning;
    Engine::Ref<Engine::SceneObject> cloud; // the lightning comes out of it
    Engine::Ref<Engine::SceneObject> nameRoot;
    bool SetNameColor = true; // special players have a name in their own colours
    bool hidesName = false;   // ShowStranger() has hidden the name
    Engine::Ref<Engine::SceneObject> blurredSpin, strip;
    std::vector<Engine::Ref<Engine::Image>> passing; // sharp faces between the blurred ones
    std::vector<std::string> unseenFaces;            // faces that the search shows before it repeats any
    int scrolledStrips = 0;                          // how often the whole strip of faces has passed
    SearchConfig search;
    TweenConfig changeHp{0.3f, "OutExpo"};
    float changeHpDelay = 1.45f; // seconds after the sound of the lightning
    std::string strikeSound = "arena_duel_lightning_damage", fallSound = "arena_hp_decrease";
    std::string appearCounterVfx = "ui/Sparks";

    PlayerNameText nameText;
    LeaderboardPlayerResultInfo info;
    int hp = 0;
    Engine::Tween hpTween;
    Base::Connection click;
};

/// Scores of both sides, with a bar between them.
class DuelScoreWidget final : public Engine::Component {
public:
    /// Animates the bar until the player's side takes up `fraction` of it. At first it starts in the middle.
    Engine::Tween Show(int player, int opponent, float fraction);
    /// Lets the bar start in the middle again, for the next duel.
    void Reset() { hasBegun = false; }
    /// Returns the player's fraction of all points, within the limits that the bar can show.
    float FractionOf(int player, int opponent) const;
    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::Text> playerText, opponentText;
    Engine::Ref<Engine::Image> playerSlider;
    TweenConfig ScoreBarFill{0.8f, "OutBack"};
    float customMinPortion = 0.25f; // smallest fraction of the bar for each side
    float smallestScale = 1;        // smallest size of the lower score
    bool hasBegun = false;
};

} // namespace Dodi
