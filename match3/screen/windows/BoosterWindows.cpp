/*
 * Implements the windows that sell, present and explain boosters, and the one that leads to the
 * bank. In each, Setup() fills the window from the host's data and stores the callbacks, while
 * Created() connects the buttons that later call them. The two purchase panels share
 * BuyBoosterPanel, which compares the price with the player's money and leaves the payment to
 * Buy(). Setup() must therefore run before a button can do something useful.
 */
#include "base/Text.h"
#include "engine/content/ComponentClasses.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "match3/screen/windows/PanelMotion.h"
#include "match3/screen/windows/RegisterWindows.h"
#include "match3/screen/windows/SellingWindow.h"
#include "match3/screen/windows/WindowControls.h"
#include "match3/session/BrixMetaGame.h"
#include "match3/session/Match3Events.h"

namespace Puzzle::Match3 {

namespace {

using Engine::Button;
using Engine::Ref;
using Engine::Text;

/// Number of the booster in the keys of its texts.
int NumberOf(StartBoosterType type) {
    switch (type) {
    case StartBoosterType::Bomb: return 1;
    case StartBoosterType::ColorBall: return 2;
    case StartBoosterType::Rocket: return 3;
    // Seekers, like unknown values, get 0. These numbers belong to the text keys and must not be
    // replaced by the values of the enum.
    default: return 0;
    }
}
// The text keys count from 1, the enum from 0, so the order of the enumerators decides which text
// is shown.
int NumberOf(InGameBoosterType type) { return static_cast<int>(type) + 1; }

/// Keys of the booster's name and of its instructions.
std::pair<const char*, const char*> TextsOf(InGameBoosterType type) {
    switch (type) {
    case InGameBoosterType::Horizontal: return {"booster_row_title", "help_booster_row_2"};
    case InGameBoosterType::Vertical: return {"booster_column_title", "help_booster_column_2"};
    case InGameBoosterType::Shuffle: return {"booster_shuffle_title", "booster_shuffle_desc"};
    case InGameBoosterType::Single:
    case InGameBoosterType::Aoe:
    // These three share the general chip texts below, as does a type without a case of its own.
    case InGameBoosterType::Move: break;
    }
    return {"booster_chip_title", "help_booster_chip_2"};
}

/// Base class of the windows that sell a pack of boosters. Closing only hides them.
class BuyBoosterPanel : public SellingWindow {
public:
    void Describe(Base::Fields& f) override {
        // `closeButton` and `coins` are inherited, but are described here together with the
        // panel's own fields.
        FIELDS(f, closeButton, buyButton, icon, countText, titleText, hintText, priceText, coins);
    }

    void Show() override {
        UIWindowControlBase::Show();
        // The slide is tied to the window: if that stops being live, the movement is completed
        // instead of stopping halfway.
        coins->SlideInFromLeft(2, 0.21f).SetDelay(0.105f).TieTo(Object(), Engine::WhenGone::CompleteWhenNotLive);
    }

protected:
    void Created() override {
        Listen(*coins->Button(), [this] { GoToBank(-1); }); // -1: the player opens the bank on their own
        Listen(*closeButton, [this] {
            // Closes first, so that the callback finds this window closed and may open the next
            // one.
            Close();
            CallIfSet(onClose);
        });
        Listen(*buyButton, [this] {
            // Computed at the click, since the balance can change while the window is open. With a
            // price of 900 and 650 coins, 250 are missing: the bank opens and nothing is bought.
            const int missing = price - MetaGame().Money();
            if (missing > 0) return GoToBank(missing);
            constexpr float CoinsTime = 0.35f; // seconds in which the player sees the coins go
            // Buy() runs right here, while the capture is initialised, so the payment is made
            // before the wait. The delay postpones only the closing and the callback that Buy()
            // returned.
            transition = Engine::CallAfter(CoinsTime, *this, [this, onBought = Buy()] {
                Close();
                CallIfSet(onBought);
            });
        });
    }
    /// Pays for the boosters. Returns what to call when the window has closed, or null.
    virtual WindowCallback Buy() = 0;

    /// Fills the window. `kind` is the beginning of the text keys for all boosters of a kind; `title` and `hint` are
    /// used if the lot has no texts of its own.
    template <class Booster>
    void Offer(const std::string& kind, const BoosterLot<Booster>& lot, std::shared_ptr<Engine::Sprite> sprite,
               const std::string& title, const std::string& hint) {
        // Kept for the click on the buy button, which compares it with the player's money.
        price = lot.Price;
        icon->SetSprite(std::move(sprite));
        countText->SetText(std::to_string(lot.PackSize));
        priceText->SetText(std::to_string(price));
        // The text of the kind is a pattern into which the booster's name is inserted. For
        // "m3_start_booster" it is found under "m3_start_booster_title"; a name from the lot takes
        // precedence over `title`.
        titleText->SetText(
            Base::Format(GetText(kind + "_title"), GetText(lot.NameTerm.empty() ? title : lot.NameTerm)));
        hintText->SetText(
            Base::Format(GetText(kind + "_hint"), GetText(lot.DescriptionTerm.empty() ? hint : lot.DescriptionTerm)));
    }

    WindowCallback onClose;

private:
    Ref<Button> buyButton;
    Ref<Engine::Image> icon;
    Ref<Text> countText, titleText, hintText, priceText;
    int price = 0;
};

class BuyInGameBoosterPanel final : public BuyBoosterPanel, public IBuyInGameBoosterWindowControl {
public:
    void Setup(InGameBoosterType boosterType, std::function<void(InGameBoosterType)> purchaseAction,
               WindowCallback closeAction, std::function<void(int)> notEnoughMoneyAction) override {
        // Must be set before Offer() is called, whose arguments look up the lot, the icon and the
        // texts by `type`.
        type = boosterType;
        onPurchase = std::move(purchaseAction);
        onClose = std::move(closeAction);
        onNotEnoughMoney = std::move(notEnoughMoneyAction);
        // Title and hint come from different sets of keys: the title from TextsOf(), the hint from
        // the number, such as "m3_ingame_booster_1_hint" for the enum value 0.
        Offer("m3_ingame_booster", MetaGame().GetInGameBoosterLotInfo(type),
              MetaGame().GetInGameBoosterIcon(type, true), TextsOf(type).first,
              Base::Format("m3_ingame_booster_{0}_hint", NumberOf(type)));
    }

protected:
    WindowCallback Buy() override {
        // If the host refuses the purchase or nobody listens, the panel still closes after the
        // delay, but without a callback. `onClose` is not called after a purchase.
        if (!MetaGame().BuyInGameBooster(type) || !onPurchase) return nullptr;
        // The callback and the type are copied, so another Setup() during the delay does not
        // change what gets reported.
        return [onPurchase = onPurchase, type = type] { onPurchase(type); };
    }

private:
    InGameBoosterType type{};
    std::function<void(InGameBoosterType)> onPurchase;
};

class BuyStartBoosterPanel final : public BuyBoosterPanel, public IBuyStartBoosterWindowControl {
public:
    // There is no callback for the purchase itself. Closing and buying both end in `closeAction`,
    // so a caller who needs to know the difference must ask the host.
    void Setup(StartBoosterType boosterType, WindowCallback closeAction,
               std::function<void(int)> notEnoughMoneyAction) override {
        type = boosterType;
        onClose = std::move(closeAction);
        onNotEnoughMoney = std::move(notEnoughMoneyAction);
        Offer("m3_start_booster", MetaGame().GetStartBoosterLotInfo(type), MetaGame().GetStartBoosterIcon(type, true),
              Base::Format("m3_pregame_booster_{0}_title", NumberOf(type)),
              Base::Format("m3_pregame_booster_{0}_hint", NumberOf(type)));
    }

protected:
    WindowCallback Buy() override {
        MetaGame().BuyStartBooster(type);
        // Returned rather than called, because the window has to close first.
        return onClose;
    }

private:
    StartBoosterType type{};
};

/// Presents boosters of a kind that is new to the player.
class BoosterPresentWindow final : public UIWindowControlBase,
                                   public IStartBoosterPresentWindowControl,
                                   public IInGameBoosterPresentWindowControl {
public:
    void Setup(StartBoosterType type, WindowCallback closeAction) override {
        Present("m3_pregame_booster_{0}_hint", NumberOf(type), MetaGame().GetStartBoosterPresentInfo(type).Count,
                MetaGame().GetStartBoosterIcon(type, true), std::move(closeAction));
    }
    void Setup(InGameBoosterType type, WindowCallback closeAction) override {
        Present("m3_ingame_booster_{0}_hint", NumberOf(type), MetaGame().GetInGameBoosterPresentInfo(type).Count,
                MetaGame().GetInGameBoosterIcon(type, true), std::move(closeAction));
    }

    void Describe(Base::Fields& f) override {
        // Described under a name that differs from the member. Stored windows refer to the button
        // by this name, so it must stay when the member is renamed.
        f("closeButton", takeButton);
        FIELDS(f, buttonText, countText, titleText, hintText, icon);
    }

protected:
    void Created() override {
        connections += takeButton->Clicked.Subscribe([this] {
            Close();
            CallIfSet(onClose);
        });
    }

private:
    void Present(std::string_view hintFormat, int number, int count, std::shared_ptr<Engine::Sprite> sprite,
                 WindowCallback closeAction) {
        onClose = std::move(closeAction);
        icon->SetSprite(std::move(sprite));
        countText->SetText(std::to_string(count));
        titleText->SetText(GetText("m3_new_booster_title"));
        // The number completes the key before the text is looked up: "m3_pregame_booster_{0}_hint"
        // with 3 becomes "m3_pregame_booster_3_hint".
        hintText->SetText(GetText(Base::Format(hintFormat, number)));
        buttonText->SetText(GetText("m3_get"));
    }

    Ref<Button> takeButton;
    Ref<Text> buttonText, countText, titleText, hintText;
    Ref<Engine::Image> icon;
    WindowCallback onClose;
};

/// Explains the selected booster, and may ask whether to use it.
class BoosterCaptionPanel final : public UIWindowControlBase, public IBoosterCaptionControl {
public:
    void Setup(InGameBoosterType type, std::function<void(bool)> newOnAnswer) override {
        onAnswer = std::move(newOnAnswer);
        const auto [title, description] = TextsOf(type);
        titleText->SetText(GetText(title));
        hintText->SetText(GetText(description));
        icon->SetSprite(MetaGame().GetInGameBoosterIcon(type, true));
        // Without a callback there is no question to answer, so the window just explains the
        // booster.
        buttons->SetActive(onAnswer != nullptr);
    }
    // Null while the buttons are hidden, either because nothing is asked or because the answer has
    // been given. Callers must check for it.
    Engine::SceneObject* UseButton() const override { return buttons->IsLive() ? &useButton->Object() : nullptr; }

    void Describe(Base::Fields& f) override { FIELDS(f, titleText, hintText, icon, buttons, useButton, cancelButton); }

protected:
    void Created() override {
        connections += useButton->Clicked.Subscribe([this] { Answer(true); });
        connections += cancelButton->Clicked.Subscribe([this] { Answer(false); });
    }

private:
    void Answer(bool isYes) {
        // Hidden before the callback runs, so that a second click cannot answer again. The
        // callback may call Setup() and show them anew; the other order would hide them after
        // that. The window itself stays open.
        buttons->SetActive(false);
        CallIfSet(onAnswer, isYes);
    }

    Ref<Text> titleText, hintText;
    Ref<Engine::Image> icon;
    Ref<Engine::SceneObject> buttons;
    Ref<Button> useButton, cancelButton;
    std::function<void(bool)> onAnswer;
};

/// Opens the host's bank. If the host has none, this window gives coins for free.
class MockBankWindow final : public UIWindowControlBase, public IBankWindowControl {
public:
    void Setup(WindowCallback onSuccessfulPayAction, WindowCallback onCloseAction, int newMissing) override {
        missing = newMissing;
        onPay = std::move(onSuccessfulPayAction);
        onClose = std::move(onCloseAction);
    }

    void Show() override {
        UIWindowControlBase::Show();
        // The host may report back after this window is gone. The reference lets the callback
        // notice that, where a plain `this` would dangle.
        const Ref<MockBankWindow> self(this);
        // The host expects the total that the player needs, not the difference: 250 missing at a
        // balance of 650 becomes 900. Zero and the -1 of a bank opened without a purchase are
        // passed on unchanged.
        const bool isShownByHost = MetaGame().ShowBank(missing > 0 ? MetaGame().Money() + missing : missing, [self] {
            if (self) self->Finish(self->onClose);
        });
        // Only hidden, not closed: the window still has to wait for the host's callback, which
        // then finishes it through `onClose`.
        if (isShownByHost) Object().SetActive(false);
    }

    void Describe(Base::Fields& f) override { FIELDS(f, buyButton100, buyButton1000, buyButton10000, closeButton); }

protected:
    void Created() override {
        connections += buyButton100->Clicked.Subscribe([this] { Buy(100); });
        connections += buyButton1000->Clicked.Subscribe([this] { Buy(1000); });
        connections += buyButton10000->Clicked.Subscribe([this] { Buy(10000); });
        connections += closeButton->Clicked.Subscribe([this] { Finish(onClose); });
    }

private:
    void Buy(int coins) {
        // The host is notified before the window finishes, so the event has been sent by the time
        // `onPay` runs. That callback takes the place of `onClose`.
        MetaGame().Notify(CheatMoneyEvent(coins));
        Finish(onPay);
    }

    Ref<Button> buyButton100, buyButton1000, buyButton10000;
    WindowCallback onPay, onClose;
    int missing = 0;
};

} // namespace

void AddBoosterWindows(Engine::ComponentClasses& classes) {
    // A new window class of this file has to be added to this list, since the anonymous namespace
    // hides it from other files.
    classes
        .Add<BuyInGameBoosterPanel, BuyStartBoosterPanel, BoosterPresentWindow, BoosterCaptionPanel, MockBankWindow>();
}

} // namespace Puzzle::Match3
