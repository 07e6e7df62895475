#include "base/Random.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/ComponentClasses.h"
#include "engine/motion/Moves.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/RectTransform.h"
#include "match3/screen/windows/LossesPlate.h"
#include "match3/screen/windows/PanelMotion.h"
#include "match3/screen/windows/PartiallyCompletedGoalItem.h"
#include "match3/screen/windows/RegisterWindows.h"
#include "match3/screen/windows/SellingWindow.h"
#include "match3/screen/windows/WindowControls.h"
#include "match3/session/BrixMetaGame.h"
#include "widgets/Effects.h"

#include <algorithm>

namespace Puzzle::Match3 {

namespace {

using Engine::Button;
using Engine::Ref;
using Engine::SceneObject;
using Engine::Text;

/// Special piece that comes with more moves.
class OutOfMovesBonus final : public Engine::Component {
public:
    void Init(IBrixMetaGame& metaGame, InGameBonusType type, int count) {
        icon->SetSprite(metaGame.GetInGameBonusSprite(type));
        numberPin->SetActive(count > 1);
        number->SetText("x" + std::to_string(count));
    }

    void Describe(Base::Fields& f) override { FIELDS(f, icon, numberPin, number); }

private:
    Ref<Engine::Image> icon;
    Ref<SceneObject> numberPin;
    Ref<Text> number;
};

/// Offers more moves before the level is lost: for coins, for an ad, or through offers of the host.
class OutOfMovesPanel final : public SellingWindow, public IOutOfMovesWindowControl {
public:
    void Setup(ObjectiveObservers objectives, IObjectIconFactory& iconFactory, WindowCallback closeAction,
               WindowCallback purchaseAction, std::function<void(int)> notEnoughMoneyAction, bool newIsKnown) override {
        isKnown = newIsKnown;
        onClose = std::move(closeAction);
        onPurchase = std::move(purchaseAction);
        onNotEnoughMoney = std::move(notEnoughMoneyAction);
        SetItems(*objectivesRoot, *goalTemplate, objectives,
                 [&](auto& item, auto* goal) { item.Init(*goal, iconFactory); });

        const AdditionalStepsLot lot = MetaGame().GetCurrentAdditionalStepsLot();
        priceText->SetText(std::to_string(lot.Price));
        ShowMoves(lot.StepsNumber);
        ShowFilm();
        refreshing = MetaGame().NeedRefresh.Subscribe([this] { ShowFilm(); });
        description->SetText(Base::Format(GetText("match3.continue_desc.new"), lot.StepsNumber));
        ShowBonuses(lot);
        losses->Hide();
        gift->SetActive(true);
        MetaGame().AddMovesOffers(*offers, [self = Ref(this)] {
            if (self) self->Finish(self->onPurchase);
        });
    }

    void Show() override {
        UIWindowControlBase::Show();
        // Not a part of `transition`: the buttons must work as soon as the panel has arrived.
        coins->SlideInFromLeft(1, 0.3f).SetDelay(0.3f).TieTo(Object());
        transition = Engine::NewSequence().Insert(0, FallIn(*panel)).TieTo(Object());
    }

    void Describe(Base::Fields& f) override {
        FIELDS(f, closeButton, purchaseButton, objectivesRoot, goalTemplate, bonusTemplate, bonusRoot, bonusPlus,
               spacings, priceText, movesCountText, description, losses, gift, offers, coins);
        f("panel", panel, {.child = "Panel"});
        FIELDS(f, filmButton, filmText, extraMovesText, soundsBuy);
    }

protected:
    void Created() override {
        Listen(*closeButton, [this] { TryClose(); });
        Listen(*purchaseButton, [this] { Purchase(); });
        Listen(*coins->Button(), [this] { Leave([this] { GoToBank(0); }); });
        Listen(*filmButton, [this] { MetaGame().ShowFilmForMoves(); });
    }

    void Update() override { coins->ShowCount(MetaGame().Money() - spending); }

private:
    /// Closes the window, unless there is something else to lose: then a warning replaces the gift first.
    void TryClose() {
        if (!losses->Warn(MetaGame())) return Leave([this] { Finish(onClose); });
        extraMoves.Kill();
        gift->SetActive(false);
    }

    void Purchase() {
        const AdditionalStepsLot lot = MetaGame().GetCurrentAdditionalStepsLot();
        if (!lot.IsFree && lot.Price <= MetaGame().Money()) spending = lot.Price;
        Leave([this] {
            spending = 0;
            const int missing = MetaGame().GetCurrentAdditionalStepsLot().Price - MetaGame().Money();
            if (missing > 0) return GoToBank(missing);
            Finish(onPurchase);
            Dodi::PlaySound(Engine::App().random.Pick(soundsBuy));
        });
    }

    /// Offers in this window may change whether there is a film: players who have paid get none.
    void ShowFilm() {
        const int moves = MetaGame().MovesForFilm();
        filmButton->Object().SetActive(moves > 0);
        filmText->SetText("+" + std::to_string(moves));
    }

    /// Moves the window off the screen, and then calls `onLeft`.
    void Leave(std::function<void()> onLeft) {
        Engine::RectTransform& body = *panel->Rectangle();
        const auto finish = [&body, position = body.AnchoredPosition(), onLeft = std::move(onLeft)] {
            body.SetAnchoredPosition(position); // for the next Show()
            onLeft();
        };
        transition = Engine::NewSequence()
                         .Insert(0, FallOut(*panel))
                         .Insert(spending > 0 ? 0.2f : 0, coins->SlideOutToLeft(1, 0.4f))
                         .OnComplete(finish)
                         .TieTo(Object());
    }

    /// Shows the usual number of moves; extra ones are added to it after a moment. If the player knows the offer, all
    /// moves are shown at once.
    void ShowMoves(int moves) {
        constexpr int Usual = 5;
        constexpr float Delay = 2; // seconds
        extraMoves.Kill();
        const int extra = moves - Usual;
        const bool showsAllAtOnce = isKnown || extra <= 0;
        movesCountText->SetText("+" + std::to_string(showsAllAtOnce ? moves : Usual));
        extraMovesText->Object().SetActive(false);
        if (showsAllAtOnce) return;
        extraMovesText->SetText("+" + std::to_string(extra));
        extraMoves = Engine::CallAfter(Delay, *this, [this, moves] { AddExtraMoves(moves); }).SetUnscaled();
    }

    void AddExtraMoves(int moves) {
        SceneObject &extra = extraMovesText->Object(), &total = movesCountText->Object();
        const Base::Vector3 position = extra.LocalPosition();
        extra.SetActive(true);
        Dodi::PlaySound("extramove_whoosh");
        Engine::Sequence sequence = Engine::NewSequence();
        sequence.Append(Engine::PopIn(extra)).AppendPause(0.25f);
        sequence.Append(Engine::MoveTo(extra, total.Position(), 0.3f).SetEase(Engine::Ease::InBack));
        sequence.Append([this, &extra, &total, position, moves] {
            extra.SetActive(false);
            extra.SetLocalPosition(position); // for the next animation
            movesCountText->SetText("+" + std::to_string(moves));
            Dodi::ShowArrival(total, "");
        });
        sequence.TieTo(Object());
    }

    void ShowBonuses(const AdditionalStepsLot& lot) {
        auto bonuses = lot.Boosters;
        bonuses.resize(std::min<std::size_t>(bonuses.size(), 2)); // there is room for two
        bonusPlus->SetActive(!bonuses.empty());
        bonusRoot->Object().SetActive(!bonuses.empty());
        SetSpacing(*bonusRoot, spacings, bonuses.size());
        SetItems(bonusRoot->Object(), *bonusTemplate, bonuses,
                 [&](OutOfMovesBonus& item, auto& bonus) { item.Init(MetaGame(), bonus.first, bonus.second); });
    }

    Ref<Button> purchaseButton, filmButton;
    Ref<SceneObject> objectivesRoot, bonusPlus, gift, offers, panel;
    Ref<PartiallyCompletedGoalItem> goalTemplate;
    Ref<LossesPlate> losses;
    Ref<OutOfMovesBonus> bonusTemplate;
    Ref<Engine::RowLayout> bonusRoot;
    std::vector<float> spacings{-200, -200, -80}; // for 1, 2 and more kinds
    Ref<Text> priceText, movesCountText, extraMovesText, filmText, description;
    std::vector<std::string> soundsBuy{"vo_voice_victor_hearts_magnifico1", "vo_voice_victor_hearts_magnifico2"};
    Engine::Tween extraMoves; // pending call of AddExtraMoves()
    bool isKnown = false;     // the player has seen this offer before
    int spending = 0;         // coins that are taken as soon as the window has left
    WindowCallback onClose, onPurchase;
    Base::Connection refreshing;
};

/// Announces that there are no moves left: falls in, stays for a moment, and falls out.
class OutOfMovesBanner final : public UIWindowControlBase, public IOutOfMovesBannerControl {
public:
    void Setup(WindowCallback complete) override { onComplete = std::move(complete); }

    void Show() override {
        UIWindowControlBase::Show();
        const Engine::Tween out = FallOut(*panel); // created before FallIn() moves the panel away
        Engine::Sequence sequence = Engine::NewSequence();
        sequence.Append(FallIn(*panel)).AppendPause(0.8f).Append(out);
        sequence.Append([this] { Finish(onComplete); });
        sequence.TieTo(Object());
    }

    void Describe(Base::Fields& f) override { FIELDS(f, panel); }

private:
    Ref<SceneObject> panel;
    WindowCallback onComplete;
};

/// Shown when the level is lost because no possible move is left on the board.
class LoseReshufflePanel final : public UIWindowControlBase, public ILoseReshuffleWindowControl {
public:
    void Setup(WindowCallback onCloseAction) override { onClose = std::move(onCloseAction); }

    void Describe(Base::Fields& f) override { FIELDS(f, headerText, infoText, acceptText, acceptButton, closeButton); }

protected:
    void Created() override {
        // These texts are not localized.
        headerText->SetText("There are no moves!");
        infoText->SetText("You can't do any move, JUST because");
        acceptText->SetText("Complete");
        for (auto& button : {acceptButton, closeButton})
            connections += button->Clicked.Subscribe([this] {
                Close();
                CallIfSet(onClose);
            });
    }

private:
    Ref<Text> headerText, infoText, acceptText;
    Ref<Button> acceptButton;
    WindowCallback onClose;
};

} // namespace

void AddOutOfMovesWindows(Engine::ComponentClasses& classes) {
    classes.Add<PartiallyCompletedGoalItem, OutOfMovesBonus, OutOfMovesPanel, OutOfMovesBanner, LoseReshufflePanel>();
}

} // namespace Puzzle::Match3
