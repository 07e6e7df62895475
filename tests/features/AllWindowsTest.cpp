#include "base/Text.h"
#include "engine/content/Json.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/Sprite.h"
#include "engine/files/Files.h"
#include "engine/input/EventDispatcher.h"
#include "engine/input/Hand.h"
#include "engine/scene/Copy.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/RectTransform.h"
#include "engine/window/Screen.h"
#include "match3/screen/host/ContentSources.h"
#include "match3/screen/windows/UIWindowControlBase.h"
#include "merge/board/MergeController.h"
#include "meta/home/Home.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/Match3Progress.h"
#include "meta/screens/MetaScreen.h"
#include "sdk/RegisterSdk.h"
#include "tests/features/GameWithFeatures.h"
#include "ui/states/GameStateManager.h"
#include "widgets/Backdrop.h"

#include <functional>
#include <set>

using namespace Dodi;
using namespace Puzzle::Match3;

namespace {

struct AllWindows : GameWithFeatures {
    LanguageSource texts;

    AllWindows() {
        app.drawing.isOn = false;
        CloseWindows();
    }

    /// Calls `check` for each window that has buttons, with the texts of its template, after its opening animation.
    /// Windows named in `excluded` are left out.
    void CheckEachWindow(const std::function<void(const Engine::SceneObject& window)>& check,
                         const std::set<std::string>& excluded = {}) {
        constexpr double openingSeconds = 1.6;
        for (const char* folder : {"Frames", "match3"})
            for (const auto& window : app.content.LoadAll<Engine::SceneObject>(folder)) {
                if (window->GetAllBelow<Engine::Button>().empty() || excluded.contains(window->Name())) continue;
                SCOPED_TRACE(window->Name());
                if (window->Get<BaseFrame>()) {
                    game->ui.Windows->Show(window->Name());
                    Play(openingSeconds);
                    if (const auto* frame = game->ui.Windows->Served()) check(frame->Object());
                    game->ui.Windows->Hide();
                } else {
                    const Engine::Ref copy = &Engine::Copy(*window, &game->ui.Windows->Root());
                    if (auto* control = copy->Get<UIWindowControlBase>()) control->Init(game->match3, texts);
                    Play(openingSeconds);
                    if (!copy) continue; // the window has destroyed itself
                    check(*copy);
                    copy->DestroyNow();
                }
            }
    }

    static std::string PathOf(const Engine::SceneObject& object) {
        return (object.Parent() ? PathOf(*object.Parent()) + "/" : "") + object.Name();
    }
    /// True for a button that covers the screen: it lies behind all others, and the player presses it beside them.
    bool IsBackground(const Engine::RectTransform& button) const {
        const auto corners = button.WorldCorners(), screen = game->ui.Object().Rectangle()->WorldCorners();
        return (corners[2] - corners[0]).Length() > 0.8f * (screen[2] - screen[0]).Length();
    }
    static const Engine::SceneObject* ButtonOf(const Engine::SceneObject* touched) {
        while (touched && !touched->Get<Engine::Button>()) touched = touched->Parent();
        return touched;
    }
    /// Checks that no other button takes the touches on a visible one. Buttons that take no touches are left out.
    void CheckButtons(const Engine::SceneObject& window) const {
        for (auto* button : window.GetAllBelow<Engine::Button>()) {
            const Engine::SceneObject& object = button->Object();
            const auto place = Engine::Hand::PlaceOf(object);
            if (!button->IsLive() || !place || IsBackground(*object.Rectangle())) continue;
            std::vector<const Engine::SceneObject*> hitButtons;
            for (const auto& hit : app.scenes.Find<Engine::EventDispatcher>()->HitsAt(*place))
                hitButtons.push_back(ButtonOf(hit.object.Get()));
            if (std::ranges::find(hitButtons, &object) == hitButtons.end()) continue;
            EXPECT_EQ(hitButtons.front(), &object)
                << object.Name() << " lies below " << (hitButtons.front() ? hitButtons.front()->Name() : "a picture");
        }
    }
    /// True if a finger presses the control at this point of the screen.
    bool IsPressedAt(const Engine::Control& control, Base::Vector2 point) const {
        const Engine::Hit hit = app.scenes.Find<Engine::EventDispatcher>()->HitAt(point);
        return hit.object && hit.object->GetAbove<Engine::Control>() == &control;
    }
    /// Checks that each button is large enough for fingers, and that its pictures belong to what can be pressed.
    /// Returns how many buttons could be pressed.
    int CheckTouchAreas(const Engine::SceneObject& window) const {
        constexpr float MinSize = 6.5f, Step = 0.25f, Edge = 1; // in millimetres
        constexpr Base::Vector2 sides[] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}};
        const std::set<std::string> lights{"Glow", "Rays"};
        const std::set<std::string> exceptions{
            "Below/Delete",           // must not be pressed by accident
            "Panel/Ticket",           // 5.5 mm high, between a bar and a list
            "Row/QuestTarget(Clone)", // 5.5 mm wide, as others can lie beside it
        };
        const float millimetre = app.screen.DotsPerInch() / 25.4f;
        int pressable = 0;
        for (const auto* control : window.GetAllBelow<Engine::Control>()) {
            const Engine::SceneObject& object = control->Object();
            const auto middle = Engine::Hand::PlaceOf(object);
            const auto isException = [&](auto& ending) { return PathOf(object).ends_with(ending); };
            if (!control->CanBeUsed() || !middle || !IsPressedAt(*control, *middle)) continue;
            ++pressable;
            if (std::ranges::any_of(exceptions, isException)) continue;
            const auto reach = [&](Base::Vector2 side) {
                float distance = MinSize;
                while (distance > 0 && !IsPressedAt(*control, *middle + side * distance * millimetre)) distance -= Step;
                return distance;
            };
            const float width = reach(sides[0]) + reach(sides[2]), height = reach(sides[1]) + reach(sides[3]);
            EXPECT_GE(std::min(width, height), MinSize) << "too small for a finger, in millimetres: " << PathOf(object);
            for (const auto* image : object.GetAllBelow<Engine::Image>()) {
                const Engine::SceneObject& picture = image->Object();
                const bool isLight = image->GetSprite() && lights.contains(image->GetSprite()->name);
                if (picture.GetAbove<Engine::Control>() != control || isLight) continue;
                const auto* mask = picture.GetAbove<Engine::Mask>();
                const Base::Rect rect = picture.Rectangle()->OwnRect();
                for (const Base::Vector2 side : sides) {
                    const auto center = Engine::Hand::PlaceOf(picture, rect.Center()),
                               edge = Engine::Hand::PlaceOf(picture, rect.Center() + side * rect.Size() / 2);
                    if (!center || !edge || (*center - *edge).Length() < Edge * millimetre) continue;
                    const Base::Vector2 point = *edge + (*center - *edge).Normalized() * Edge * millimetre;
                    if (mask && !mask->LetsThrough(point)) continue; // the player has to scroll to see it
                    EXPECT_TRUE(IsPressedAt(*control, point)) << PathOf(picture) << " sticks out of its button";
                }
            }
        }
        return pressable;
    }
    /// Goes home, and through everything that is shown there, until the player can press any button.
    void BecomeFree() {
        ComeHome();
        for (int i = 0; i < 9 && !IsFreeAtHome(*game); ++i) {
            AcceptAll();
            CloseWindows(); // declines invitations
            FollowHands();
            Play(1);
        }
    }
    /// Checks that a tap on a visible picture does not close the window, as taps beside the window do.
    void CheckBackdrop(const Engine::SceneObject& window) const {
        for (const auto* image : window.GetAllBelow<Engine::Image>()) {
            const auto middle = Engine::Hand::PlaceOf(image->Object());
            if (!middle || !image->GetSprite() || image->Alpha() == 0) continue;
            const auto* mask = image->Object().GetAbove<Engine::Mask>();
            if (mask && !mask->LetsThrough(*middle)) continue; // the player has to scroll to see it
            const Engine::Hit hit = app.scenes.Find<Engine::EventDispatcher>()->HitAt(*middle);
            const auto* backdrop = hit.object ? hit.object->GetAbove<Backdrop>() : nullptr;
            EXPECT_TRUE(!backdrop || image->Object().IsBelow(backdrop->Object()))
                << "a tap on this picture closes the window: " << PathOf(image->Object());
        }
    }
    /// Returns the height of a capital letter on the screen, in pixels.
    static float LetterHeightOf(const Engine::Text& text) {
        const Engine::Canvas& canvas = text.Object().GetAbove<Engine::Canvas>()->Outermost();
        const float scale = text.Object().Scale().y / canvas.Object().Scale().y;
        return 0.7f * text.Layout().fontSize * scale * canvas.PixelsPerUnit();
    }
    /// Checks that texts fit into their rectangles, and have not shrunk too much for that.
    static void CheckTexts(const Engine::SceneObject& window) {
        constexpr float MinLetterHeight = 13; // a millimetre on a phone that is 750 pixels wide
        for (const auto* text : window.GetAllBelow<Engine::Text>()) {
            const bool isFilled = text->GetText().find('{') == std::string::npos;
            if (!text->IsLive() || !isFilled) continue;
            const Base::Vector2 area = text->Object().Rectangle()->Size(), size = text->Layout().size;
            const bool isTooHigh = text->Layout().lines.size() > 1 && size.y > area.y + text->Layout().fontSize * 0.2f;
            EXPECT_FALSE(size.x > area.x + 1 || isTooHigh)
                << text->Object().Name() << " in " << text->Object().Parent()->Name() << ": \"" << text->GetText()
                << "\" takes " << size.x << "x" << size.y << " of " << area.x << "x" << area.y;
            const float letterHeight = LetterHeightOf(*text);
            const bool isHidden = letterHeight < 1; // texts that will pop up
            EXPECT_TRUE(isHidden || letterHeight >= MinLetterHeight)
                << PathOf(text->Object()) << ": \"" << text->GetText() << "\" has letters of " << letterHeight
                << " pixels; use shorter words or a larger rectangle";
        }
    }
};

TEST_F(AllWindows, HaveReachableButtons) {
    // Without data, these windows show buttons at the same place, of which the game shows only one at a time.
    const std::set<std::string> unfilled{"LivesWindow", "MoneyBoxMainWindow", "RegattaRaceScreen"};
    CheckEachWindow([this](const Engine::SceneObject& window) { CheckButtons(window); }, unfilled);
}

TEST_F(AllWindows, HaveButtonsForFingers) {
    app.screen.SetSize({1080, 1920});
    app.screen.SetDotsPerInch(400);    // a phone of 5.5 inches
    game->progress.SetLevelNumber(90); // all events are unlocked, and the level has no lesson
    BecomeFree();
    const auto checkPlace = [this](const Engine::SceneObject& place) {
        EXPECT_GE(CheckTouchAreas(place), 4) << "something covers the buttons of " << place.Name();
    };
    checkPlace(game->CurrentHome->Screen()->Object());
    for (const char* tab : {"SettingsScreen", "BankScreen", "RatingScreen"}) {
        game->ui.Tabs->ShowTab(tab, true);
        Play(2);
        checkPlace(game->ui.Tabs->Served()->Object());
    }
    game->states.SwitchToState(GameState::Match3);
    Play(9);
    checkPlace(*app.scenes.FindObject("Match3"));
    game->states.SwitchToState(GameState::Merge);
    Play(9);
    app.scenes.Find<MergeGame::MergeController>()->Tutorials().CompleteAllTutorials();
    Play(1);
    checkPlace(*app.scenes.FindObject("MergeScreen(Clone)"));
    BecomeFree();
    CheckEachWindow([this](const Engine::SceneObject& window) { CheckTouchAreas(window); },
                    {"MetaScreen", "MergeScreen", // see above
                     "DailyRewardWindow"});       // its whole panel is a button
}

TEST_F(AllWindows, CloseByTapsBesideThemOnly) {
    CheckEachWindow([this](const Engine::SceneObject& window) { CheckBackdrop(window); },
                    {"VictoryPanel"}); // a tap anywhere continues
}

TEST_F(AllWindows, HaveRoomForTheirTexts) {
    for (const Base::Vector2 size : {Base::Vector2(750, 1334), {1080, 2640}, {1536, 2048}}) {
        app.screen.SetSize(size);
        for (const std::string& language : app.languages.All()) {
            SCOPED_TRACE(Base::Format("{0} on {1}x{2}", language, size.x, size.y));
            app.languages.Switch(language);
            CheckEachWindow(CheckTexts);
        }
    }
}

TEST(AllTemplates, ReferToExistingObjectsOnly) {
    TestApplication app{"build/content"};
    Modules::General::RegisterSdk(app.content);
    MainManager::Register(app.content);
    RegisterFeatures(app.content);
    std::vector<std::string> faults;
    const auto listening =
        app.content.LoadingFailed.Subscribe([&](const Base::Error& error) { faults.push_back(error.ToText()); });
    app.content.LoadAll<Engine::SceneObject>("");
    EXPECT_THAT(faults, testing::IsEmpty());
}

TEST_F(AllWindows, AreTranslated) {
    std::set<std::string> terms;
    for (const std::string& language : app.languages.All()) {
        const auto table =
            Engine::Json::Parse(Engine::Files::Read("build/content/texts/" + language + ".json").value());
        ASSERT_TRUE(table) << language;
        for (auto& member : table->Members()) terms.insert(member.name);
    }
    for (const std::string& language : app.languages.All()) {
        app.languages.Switch(language);
        for (const std::string& term : terms) EXPECT_TRUE(app.languages.Find(term)) << language << " lacks " << term;
    }
}

} // namespace
