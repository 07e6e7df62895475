#include "engine/drawing/Drawing.h"
#include "engine/input/EventDispatcher.h"
#include "engine/input/Hand.h"
#include "engine/scene/Copy.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Button.h"
#include "engine/ui/RectTransform.h"
#include "match3/screen/host/ContentSources.h"
#include "match3/screen/windows/UIWindowControlBase.h"
#include "meta/match3/DodiMetaGame.h"
#include "tests/features/GameWithFeatures.h"

#include <set>

using namespace Dodi;
using namespace Puzzle::Match3;

namespace {

struct Buttons : GameWithFeatures {
    Buttons() { app.drawing.isOn = false; }

    /// A button that covers the screen lies behind all others, and is pressed beside them.
    bool IsBackground(const Engine::RectTransform& button) const {
        const auto corners = button.WorldCorners(), screen = game->ui.Object().Rectangle()->WorldCorners();
        return (corners[2] - corners[0]).Length() > 0.8f * (screen[2] - screen[0]).Length();
    }
    static const Engine::SceneObject* ButtonOf(const Engine::SceneObject* touched) {
        while (touched && !touched->Get<Engine::Button>()) touched = touched->Parent();
        return touched;
    }
    /// Not those that are out of sight, in a list or waiting to come in, nor those that take no touches.
    void Check(const Engine::SceneObject& window) const {
        for (auto* button : window.GetAllBelow<Engine::Button>()) {
            const Engine::SceneObject& object = button->Object();
            const auto place = Engine::Hand::PlaceOf(object);
            if (!button->IsLive() || !place || IsBackground(*object.Rectangle())) continue;
            std::vector<const Engine::SceneObject*> touched;
            for (const auto& hit : app.scenes.Find<Engine::EventDispatcher>()->HitsAt(*place))
                touched.push_back(ButtonOf(hit.object.Get()));
            if (std::ranges::find(touched, &object) == touched.end()) continue;
            EXPECT_EQ(touched.front(), &object)
                << object.Name() << " lies below " << (touched.front() ? touched.front()->Name() : "a picture");
        }
    }
};

TEST_F(Buttons, OfAllWindowsAreReachedByAFinger) {
    // As long as nobody fills them, they show buttons of which there is only one at a time.
    const std::set<std::string> unfilled{"LivesWindow", "MoneyBoxMainWindow", "RegattaRaceScreen"};
    LanguageSource texts;
    CloseWindows();
    for (const char* folder : {"Frames", "match3"})
        for (const auto& window : app.content.LoadAll<Engine::SceneObject>(folder)) {
            if (window->GetAllBelow<Engine::Button>().empty() || unfilled.contains(window->Name())) continue;
            SCOPED_TRACE(window->Name());
            constexpr double arrival = 1.6; // of all that moves in
            if (window->Get<BaseFrame>()) {
                game->ui.Windows->Show(window->Name());
                Play(arrival);
                if (const auto* frame = game->ui.Windows->Served()) Check(frame->Object());
                game->ui.Windows->Hide();
            } else {
                const Engine::Ref shown = &Engine::Copy(*window, &game->ui.Windows->Root());
                if (auto* own = shown->Get<UIWindowControlBase>()) own->Init(game->match3, texts);
                Play(arrival);
                if (!shown) continue; // it goes by itself
                Check(*shown);
                shown->DestroyNow();
            }
        }
}

} // namespace
