#include "merge/window/TutorialPanel.h"

#include "engine/app/Application.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/window/Screen.h"
#include "match3/screen/guide/FadePresenter.h"
#include "ui/tutorials/TutorialWindow.h"

namespace MergeGame {

using Base::Rect;
using Base::Vector2;
using Puzzle::Match3::FadePresenter;

void TutorialPanel::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("fade", fade)("hand", hand)("bubble", bubble)("text", text)("bubbleDistance", bubbleDistance);
}

void TutorialPanel::OnInitialize() {
    End();
    fade->Dispose();
    connections += fade->FadeClick.Subscribe([this](bool isBesideHoles) {
        if (shown && isBesideHoles && game && game->GameStarted()) game->Tutorials().OnEvent(EventType::Tap);
    });
}

void TutorialPanel::Show(MergeController& newGame) {
    game = &newGame;
    End();
}

// --- places

Rect TutorialPanel::AreaOf(const TutorialCell& cell) const {
    const auto corner = [&](float shift) {
        const Base::Vector3 point{static_cast<float>(cell.X) + shift, static_cast<float>(cell.Y) + shift, 0};
        return game->Camera().WorldToScreen(game->View().Object().LocalToWorld(point)).XY();
    };
    const Vector2 low = corner(-0.5f), high = corner(0.5f);
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

std::optional<Rect> TutorialPanel::FindPlace(const std::string& place) const {
    for (const TutorialPlace* found : Engine::App().scenes.FindAll<TutorialPlace>()) {
        if (found->id != place) continue;
        const auto* canvas = found->Object().GetAbove<Engine::Canvas>();
        const Engine::View view = Engine::ViewOf(canvas ? canvas->GetCamera() : nullptr);
        const auto corners = found->Object().Rectangle()->WorldCorners();
        const Vector2 low = view.WorldToScreen(corners[0]).XY(), high = view.WorldToScreen(corners[2]).XY();
        return Rect{low.x, low.y, high.x - low.x, high.y - low.y};
    }
    return {};
}

std::optional<TutorialPanel::Pointing> TutorialPanel::FindHand(const TutorialStep& step,
                                                               std::vector<Rect>& areas) const {
    const TutorialManager& tutorials = game->Tutorials();
    const auto add = [&](const ObjectLogic* item) {
        areas.push_back(AreaOf({item->Cell->X, item->Cell->Y}));
        return areas.back().Center();
    };
    if (!step.HandPlace.empty()) {
        const auto area = FindPlace(step.HandPlace);
        if (!area) return {};
        areas.push_back(*area);
        return Pointing{area->Center(), area->Center()};
    }
    if (step.Hand == TutorialHandType::Move) {
        const auto [first, second] = tutorials.FindPair(step.HandObject);
        if (!first) return {};
        const Vector2 from = add(first);
        return Pointing{from, add(second)};
    }
    const ObjectLogic* const item =
        step.HandObject == ObjectType::None ? tutorials.Find(step.Item) : tutorials.FindToTap(step.HandObject);
    if (!item || item->Busy) return {};
    const Vector2 place = add(item);
    return Pointing{place, place};
}

// --- steps

void TutorialPanel::Begin(const TutorialStep& step) {
    shown = &step;
    if (step.IsDark) fade->FadeIn();
    fade->SetTouches(step.IsDark ? FadePresenter::Touches::OnlyInHoles : FadePresenter::Touches::Pass);
    bubble->SetActive(!step.Text.empty());
    text->SetText(Engine::App().languages.GetLocalizedText(step.Text));
    bubble->SetLocalScale({0.3f, 0.3f, 1});
    Engine::ScaleTo(*bubble, Base::Vector3::One, 0.25f).SetEase(Engine::Ease::OutBack);
}

void TutorialPanel::End() {
    shown = nullptr;
    pointing.reset();
    fade->SetTouches(FadePresenter::Touches::Pass);
    fade->FadeOut();
    hand->Object().SetActive(false);
    bubble->SetActive(false);
}

void TutorialPanel::Update() {
    const TutorialStep* const step = game && game->GameStarted() ? game->Tutorials().CurrentStep() : nullptr;
    if (step != shown) {
        if (shown) End();
        if (step) Begin(*step);
    }
    if (!step) return;
    std::vector<Rect> areas;
    for (const std::string& place : step->Places)
        if (const auto area = FindPlace(place)) areas.push_back(*area);
    for (const TutorialCell& cell : step->Cells) areas.push_back(AreaOf(cell));
    if (const ObjectLogic* item = game->Tutorials().Find(step->Item); item && item->Cell)
        areas.push_back(AreaOf({item->Cell->X, item->Cell->Y}));
    const auto now = step->Hand == TutorialHandType::None ? std::nullopt : FindHand(*step, areas);
    hand->Object().SetActive(now.has_value());
    if (now && now != pointing) hand->Point(now->from, now->to, "", false);
    pointing = now;
    Place(areas);
}

void TutorialPanel::Place(const std::vector<Rect>& areas) {
    const auto* camera = Object().GetAbove<Engine::Canvas>()->GetCamera();
    std::vector<FadePresenter::Hole> holes;
    float height = 0;
    for (const Rect& area : areas) {
        const auto low = fade->Rectangle().ScreenToLocal({area.x, area.y}, camera),
                   high = fade->Rectangle().ScreenToLocal(area.Max(), camera);
        if (low && high) holes.push_back({{low->x, low->y, high->x - low->x, high->y - low->y}, 30});
        height += area.Center().y / static_cast<float>(areas.size());
    }
    fade->SetHoles(std::move(holes));
    // The text stands where there is nothing to see.
    const bool isAbove = height < Engine::App().screen.Size().y / 2;
    bubble->Rectangle()->SetAnchoredPosition({0, isAbove ? bubbleDistance : -bubbleDistance});
}

} // namespace MergeGame
