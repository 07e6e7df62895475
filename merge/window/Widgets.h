#pragma once

#include "engine/sound/Haptics.h"
#include "engine/ui/Button.h"
#include "merge/board/MergeController.h"
#include "ui/frames/BaseFrame.h"

namespace Engine {
class Animator;
class Graphic;
class Image;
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
/// None where it is that of its icon.
std::shared_ptr<Engine::Sprite> ShadowOf(const MainConfig& config, ObjectType type, int stage);
/// Where a place of the board is seen, in the world of the window that `part` belongs to.
Base::Vector3 OnWindow(const MergeController& game, const Engine::Component& part, Base::Vector3 placeOnBoard);

/// Comes with a pop, or goes by shrinking. At once where nobody has seen it yet.
void SetThere(Engine::SceneObject& object, bool isThere, bool atOnce = false);

/// Coins beside their "Coin". What is free does without that, and says so, unless it is not to.
void ShowCost(Engine::Text& price, int coins, bool saysFree = true);

/// A picture with its shadow.
class ItemPicture final : public Engine::Component {
public:
    void Show(const MainConfig& config, ObjectType type, int stage);
    void Show(std::shared_ptr<Engine::Sprite> picture, std::shared_ptr<Engine::Sprite> itsShadow = nullptr);

    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::Image> icon, shadow;
};

/// Shows how much the player has of something; it can be pressed to get more.
class CurrencyBar final : public Engine::Component {
public:
    static constexpr int OverrideHudOrder = 190; // of what is lifted
    Base::Signal<> Pressed;

    /// With a maximum the bar fills up to it, and tells when the next one comes.
    void SetValue(int value, int maximum = 0, int secondsToNext = -1);
    /// What is seen of the picture that fills it, at the latest in a moment.
    float FillAmount() const { return fillAmount; }
    /// Something has landed here.
    void PlayFillPortion();
    /// Lifted, it lies over whatever covers the window.
    void SetLifted(bool isLifted);
    void SetInteractable(bool value);
    Engine::SceneObject& FlyTarget() const;
    /// What flies there.
    std::shared_ptr<Engine::Sprite> Picture() const;

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    Engine::Ref<Engine::Text> amount, timer;
    Engine::Ref<Engine::Image> fill, icon;
    Engine::Ref<Engine::Button> button;
    std::vector<Engine::Ref<Engine::Image>> interactableImages; // are there while it can be pressed
    Base::Vector2 fillRange{0, 1}; // what is seen of the picture while it is empty, and when it is full
    float fillSeconds = 0;         // until it has got there
    float fillAmount = 0;
    /// Of what lands here.
    std::optional<Engine::Haptic> fillHaptic;
    int shown = -1, shownMaximum = 0;
};

/// Leads to what the event has to win, and says how far the player is.
class AlbumButton final : public Engine::Component {
public:
    CurrencyBar& Bar() const { return *bar; }
    Engine::SceneObject& LevelRoot() const { return *levelRoot; }
    void Refresh(const BoardLogic& board);
    /// The player has just come to the board.
    void Begin() { reminder = {.isDue = true}; }

    void Describe(Base::Fields& f) override;

private:
    void ShowScore(const BoardLogic& board);
    /// Of what he has won: when he comes, and then after each pause. Once he has taken it he knows the way.
    void Remind(const BoardLogic& board, bool hasRewards);

    Engine::Ref<CurrencyBar> bar;
    Engine::Ref<Engine::Text> level, timeLeft, badgeText;
    Engine::Ref<Engine::SceneObject> levelRoot, badge, circleGreenBack, circleRedBack, readyToOpenRoot;
    SpScoreData shown;
    int shownLevel = -1;
    Engine::Ref<Dodi::MomentaryTooltip> tooltip; // of rewards that nobody has taken
    float tooltipRepeatDelaySec = 30;
    struct Reminder {
        bool isDue = false;                 // at once
        std::optional<Base::DateTime> next; // the pause is under way
        bool isOver = false;
    };
    Reminder reminder;
};

/// The pile of items that are to come to the board. It is there only while there are some.
class StackPanel final : public Engine::Component {
public:
    void Show(MergeController& game);
    void SetInteractable(bool value) { button->SetInteractable(value); }
    Engine::SceneObject& FlyTarget() const { return icon->Object(); }

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    void Refresh(bool atOnce = false);

    Engine::Ref<MergeController> game;
    Base::Connection news;
    int shown = 0;
    Engine::Ref<Engine::Button> button;
    Engine::Ref<ItemPicture> icon;
    Engine::Ref<Engine::SceneObject> counter;
    Engine::Ref<Engine::Text> count;
};

/// Something that a quest or a piggy wants. It can be pressed to learn more of it.
class TargetItem final : public Engine::Component {
public:
    Base::Signal<KnownObjectInfo> Pressed;

    void Show(const MainConfig& config, const QuestTarget& target, int there, bool isInShop = false);
    /// Some parts wait for the end of the main tutorial.
    void SetTutorialAffectedActive(bool isActive) const;
    const KnownObjectInfo& Item() const { return shown; }
    /// Whether there are enough is said by something else.
    void HideMarks();
    /// It is handed in.
    void PlayCollected();
    /// One of them has come here.
    void PlayReact();

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    void Play(const std::string& state) const;

    KnownObjectInfo shown;
    std::optional<bool> isCollected; // none: nobody has seen it yet
    Engine::Ref<Engine::Animator> animator;
    std::string notCollectedStateName, collectedStateName, collectingStateName = "TargetItem_Collected";
    Engine::Ref<ItemPicture> icon;
    Engine::Ref<Engine::SceneObject> activeBack, inactiveBack, check, shop; // the first while it is met, or not
    std::vector<Engine::Ref<Engine::SceneObject>> disableOnTutorialGO;
    std::vector<Engine::Ref<Engine::Button>> disableOnTutorialButtons;
    Engine::Ref<Engine::Text> count;
    Engine::Ref<Engine::Button> button;
};

/// A short message over the board. Each kind has one of its own.
class NotEnoughSpaceLabel final : public Engine::Component {
public:
    /// Until it has gone it says nothing else.
    void Show(const MergeController& game, const std::string& newText, std::function<void()> newOnHide = {});

    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::Text> text;
    std::function<void()> onHide;
};

/// A part of a window that tutorials can point at. Of several with one name "quest 1" is the second one, counted from
/// 0, and "shop/item tulip" the one of that kind.
class TutorialPlace final : public Engine::Component {
public:
    std::string id, kind;

    void Describe(Base::Fields& f) override { FIELDS(f, id, kind); }
};

/// What parts of the window throw on the ground below them.
class BackgroundReflectionsPanel final : public Engine::Component {
public:
    void DisableAll() const;
    /// Of the quest at this place; nothing happens when there is none.
    void SetActiveReflectionAt(int index, bool active) const;

    void Describe(Base::Fields& f) override { FIELDS(f, albumReflection, questPanelsReflections, stackReflection); }

private:
    std::vector<Engine::SceneObject*> QuestReflections() const;

    Engine::Ref<Engine::SceneObject> albumReflection, stackReflection;
    Engine::Ref<Engine::SceneObject> questPanelsReflections; // the quests stand in it, and each has its own
};

/// A window over the merge board.
class MergePopup : public Dodi::BaseFrame {
public:
    /// Only its cross closes it, so that nobody leaves the board below it either.
    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    virtual void Close();

    Engine::Ref<MergeController> game; // for as long as it runs; else the window goes
    std::string closingSound;          // one of those of the board
};

} // namespace MergeGame
