#pragma once

#include "engine/sound/Haptics.h"
#include "engine/ui/Button.h"
#include "merge/board/MergeController.h"
#include "ui/frames/BaseFrame.h"

namespace Engine {
class Animator;
class Graphic;
class Image;
class ParticleEffect;
class RectTransform;
class ScrollView;
class Sprite;
class Text;
} // namespace Engine

namespace Dodi {
class MomentaryTooltip;
}

namespace MergeGame {

std::shared_ptr<Engine::Sprite> IconOf(const MainConfig& config, ObjectType type, int stage);
/// Returns null if the item has no shadow of its own.
std::shared_ptr<Engine::Sprite> ShadowOf(const MainConfig& config, ObjectType type, int stage);
/// Returns the position in the world of `part`'s window at which a position on the board is seen.
Base::Vector3 ToWindowPosition(const MergeController& game, const Engine::Component& part, Base::Vector3 boardPosition);

/// Shows or hides an object, with an animation unless `isInstant`.
void SetVisible(Engine::SceneObject& object, bool isVisible, bool isInstant = false);

/// Shows a price beside the object "Coin". A price of 0 is shown as "free" without that object, unless `saysFree` is
/// false.
void ShowCost(Engine::Text& price, int coins, bool saysFree = true);

/// Picture of an item with its shadow.
class ItemPicture final : public Engine::Component {
public:
    void Show(const MainConfig& config, ObjectType type, int stage);
    void Show(std::shared_ptr<Engine::Sprite> sprite, std::shared_ptr<Engine::Sprite> shadowSprite = nullptr);

    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::Image> icon, shadow;
};

/// Counter of a currency. The player can press it to get more.
class CurrencyBar final : public Engine::Component {
public:
    static constexpr int OverrideHudOrder = 190; // sorting order of lifted counters
    Base::Signal<> Pressed;

    /// With a maximum, a bar shows how full the counter is, and a timer when the next unit comes (negative: unknown).
    void SetValue(int value, int maximum = 0, int secondsToNext = -1);
    /// Returns which fraction of the bar's image is visible, or will be when its animation has ended.
    float FillAmount() const { return fillAmount; }
    /// Plays the animation for a portion that has arrived.
    void PlayFillPortion();
    /// Plays the animation for energy that was restored. While its second effect still plays, no effect begins anew.
    void PlayFX();
    /// Sets whether the counter is shown over everything that covers the window.
    void SetLifted(bool isLifted);
    void SetInteractable(bool value);
    Engine::SceneObject& FlyTarget() const;
    /// Returns the picture that flies to this counter.
    std::shared_ptr<Engine::Sprite> Picture() const;

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    Engine::Ref<Engine::Text> amount, timer;
    Engine::Ref<Engine::Image> fill, icon;
    Engine::Ref<Engine::Button> button;
    std::vector<Engine::Ref<Engine::Image>> interactableImages; // only shown while it can be pressed
    Base::Vector2 fillRange{0, 1}; // visible fraction of the image when the bar is empty, and when it is full
    float fillSeconds = 0;         // duration of the movement of the bar
    float fillAmount = 0;
    /// Vibration for each portion that arrives.
    std::optional<Engine::Haptic> fillHaptic;
    std::vector<Engine::Ref<Engine::ParticleEffect>> energyRestoreFX;
    int shownValue = -1, shownMaximum = 0;
};

/// Button that opens the rewards of the event, and shows how far the player is.
class AlbumButton final : public Engine::Component {
public:
    CurrencyBar& Bar() const { return *bar; }
    Engine::SceneObject& LevelRoot() const { return *levelRoot; }
    void Refresh(const BoardLogic& board);
    /// Must be called when the player comes to the board.
    void Begin() { reminder = {.isDue = true}; }

    void Describe(Base::Fields& f) override;

private:
    void ShowScore(const BoardLogic& board);
    /// Reminds the player of rewards they haven't taken: when they come to the board, and then after each pause. Ends
    /// when all rewards are taken.
    void Remind(const BoardLogic& board, bool hasRewards);

    Engine::Ref<CurrencyBar> bar;
    Engine::Ref<Engine::Text> level, timeLeft, badgeText;
    Engine::Ref<Engine::SceneObject> levelRoot, badge, circleGreenBack, circleRedBack, readyToOpenRoot;
    SpScoreData shownScore;
    int shownLevel = -1;
    Engine::Ref<Dodi::MomentaryTooltip> tooltip; // about rewards that were not taken
    float tooltipRepeatDelaySec = 30;
    struct Reminder {
        bool isDue = false;                 // shown at once
        std::optional<Base::DateTime> next; // end of the present pause
        bool isOver = false;
    };
    Reminder reminder;
};

/// Button for the stack of items beside the board. Hidden while the stack is empty.
class StackPanel final : public Engine::Component {
public:
    void Show(MergeController& game);
    void SetInteractable(bool value) { button->SetInteractable(value); }
    Engine::SceneObject& FlyTarget() const { return icon->Object(); }

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Enabled() override { MakeRoom(); }
    void Disabled() override { MakeRoom(); }

private:
    void Refresh(bool isInstant = false);
    /// Lays out the row of buttons after the stack has appeared or disappeared, and lets the others glide to their new
    /// places. They begin later if it has disappeared.
    void MakeRoom() const;

    Engine::Ref<MergeController> game;
    Base::Connection stackChanged;
    int shownCount = 0;
    Engine::Ref<Engine::Button> button;
    Engine::Ref<ItemPicture> icon;
    Engine::Ref<Engine::SceneObject> counter;
    Engine::Ref<Engine::Text> count;
};

/// Item that a quest or a piggy wants. The player can press it to learn more about it.
class TargetItem final : public Engine::Component {
public:
    Base::Signal<KnownObjectInfo> Pressed;

    /// `available`: number of such items that the player, or the piggy, has already.
    void Show(const MainConfig& config, const QuestTarget& target, int available, bool isInShop = false);
    /// Shows or hides the parts that are hidden during the main tutorial.
    void SetTutorialAffectedActive(bool isActive) const;
    const KnownObjectInfo& Item() const { return shownItem; }
    /// Hides the number and the check mark, as something else shows that there are enough items.
    void HideMarks();
    /// Plays the animation for handing in the item.
    void PlayCollected();
    /// Plays the effect for an item that has arrived here.
    void PlayReact();

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    void Play(const std::string& state) const;

    KnownObjectInfo shownItem;
    std::optional<bool> isCollected; // none: not shown yet
    Engine::Ref<Engine::Animator> animator;
    std::string notCollectedStateName, collectedStateName, collectingStateName = "TargetItem_Collected";
    Engine::Ref<ItemPicture> icon;
    Engine::Ref<Engine::SceneObject> activeBack, inactiveBack, check, shop; // backgrounds: enough items, or not
    std::vector<Engine::Ref<Engine::SceneObject>> disableOnTutorialGO;
    std::vector<Engine::Ref<Engine::Button>> disableOnTutorialButtons;
    Engine::Ref<Engine::Text> count;
    Engine::Ref<Engine::Button> button;
};

/// Short message over the board. There is one object for each kind of message.
class NotEnoughSpaceLabel final : public Engine::Component {
public:
    /// Shows the message for a moment, and then calls `newOnHide`. Does nothing while the last message is still
    /// visible. `customText` replaces the text of the template, unless it is empty.
    void Show(const MergeController& game, const std::string& customText = {}, std::function<void()> newOnHide = {});

    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::Text> text;
    std::string localizationKey;
    std::function<void()> onHide;
    Engine::Tween fading;
};

/// Part of a window that tutorials can point at. "quest 1" is the second one with the id "quest" (counted from 0), and
/// "shop/item tulip" the one with the kind "tulip".
class TutorialPlace final : public Engine::Component {
public:
    std::string id, kind;

    void Describe(Base::Fields& f) override { FIELDS(f, id, kind); }
};

/// Reflections of parts of the window on the ground below.
class BackgroundReflectionsPanel final : public Engine::Component {
public:
    void DisableAll() const;
    /// Shows or hides the reflection of a quest, if there is one at this position.
    void SetActiveReflectionAt(int index, bool active) const;

    void Describe(Base::Fields& f) override { FIELDS(f, albumReflection, questPanelsReflections, stackReflection); }

private:
    std::vector<Engine::SceneObject*> QuestReflections() const;

    Engine::Ref<Engine::SceneObject> albumReflection, stackReflection;
    Engine::Ref<Engine::SceneObject> questPanelsReflections; // parent of the quests, each with a reflection
};

/// Base class of windows over the merge board.
class MergePopup : public Dodi::BaseFrame {
public:
    /// The back button does nothing: it neither closes this window nor leaves the board.
    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    virtual void Close();

    Engine::Ref<MergeController> game; // empty if the game's object is destroyed
    std::string closingSound;          // from the sound table of the board
};

} // namespace MergeGame
