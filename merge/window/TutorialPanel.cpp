#include "merge/window/TutorialPanel.h"

#include "engine/app/Application.h"
#include "engine/scene/Scenes.h"

namespace MergeGame {

using Dodi::Spot;
using Dodi::TutorialHandAnimationType;

void TutorialPanel::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, tips);
}

void TutorialPanel::OnInitialize() {
    connections += tips->Touched.Subscribe([this](bool isBesideSpots) {
        if (isBesideSpots && shown && game && game->GameStarted())
            game->Tutorials().OnEvent(shown->eventTypeIfRaycastsBlocked);
    });
}

void TutorialPanel::Show(MergeController& newGame) {
    game = &newGame;
    shown = nullptr;
    tips->Hide();
}

void TutorialPanel::Update() {
    const bool isPlaying = game && game->GameStarted();
    const TutorialStep* const step = isPlaying ? game->Tutorials().CurrentStep() : nullptr;
    if (step == shown) return;
    const bool staysUntilNext = !step && isPlaying && !shown->HideOnExit && game->Tutorials().HasActiveTutorial();
    if (step)
        tips->Show(TipFor(*step));
    else if (staysUntilNext)
        return tips->Rest();
    else
        tips->Hide();
    shown = step;
}

// --- what a step speaks of

/// The first part of a window with this name that can be seen.
static Spot SpotOfPlace(const std::string& id) {
    return [id]() -> std::optional<Base::Rect> {
        for (const TutorialPlace* place : Engine::App().scenes.FindAll<TutorialPlace>())
            if (const auto area = place->id == id ? Dodi::SpotOf(place->Object())() : std::nullopt) return area;
        return {};
    };
}

Spot TutorialPanel::SpotOfCell(const TutorialCell& cell) const {
    return [game = game, cell]() -> std::optional<Base::Rect> {
        if (!game || !game->GameStarted()) return {};
        const Base::Vector3 middle(static_cast<float>(cell.X), static_cast<float>(cell.Y), 0);
        return Dodi::SpotOf(game->Camera(), game->View().Object().LocalToWorld(middle), 1)();
    };
}

Spot TutorialPanel::SpotOfItem(std::function<const ObjectLogic*()> find) const {
    return [this, game = game, find = std::move(find)]() -> std::optional<Base::Rect> {
        const ObjectLogic* const item = game && game->GameStarted() ? find() : nullptr;
        return item && item->Cell ? SpotOfCell({item->Cell->X, item->Cell->Y})() : std::nullopt;
    };
}

void TutorialPanel::AddHandSpots(const TutorialStep& step, std::vector<Spot>& spots) const {
    const auto& tutorials = game->Tutorials();
    if (!step.HandPlace.empty()) return spots.push_back(SpotOfPlace(step.HandPlace));
    if (step.HandCell) return spots.push_back(SpotOfCell(*step.HandCell));
    if (step.HandObject == ObjectType::None) return;
    if (step.Look.Hand != TutorialHandAnimationType::Move)
        return spots.push_back(SpotOfItem([&] { return tutorials.FindToTap(step.HandObject); }));
    const auto pair = [&] { return tutorials.FindPair(step.HandObject, step.OutCells, step.InCells); };
    spots.push_back(SpotOfItem([pair] { return pair().first; }));
    spots.push_back(SpotOfItem([pair] { return pair().second; }));
}

Dodi::Tip TutorialPanel::TipFor(const TutorialStep& step) const {
    const MainConfig& config = game->Board().Config;
    const auto ofSkin = step.SkinTexts.find(config.SkinType);
    Dodi::Tip tip{.text = ofSkin == step.SkinTexts.end() ? step.Text : ofSkin->second, .look = step.Look};
    constexpr float Darkness = 0.8f; // of all that have one
    if (tip.look.fadePower > 0) tip.look.fadePower = Darkness;
    tip.look.takesTouches = step.shouldBlockRaycasts;
    AddHandSpots(step, tip.spots);
    if (step.Item != TutorialItem::None)
        tip.spots.push_back(SpotOfItem([this, &step] { return game->Tutorials().Find(step.Item); }));
    for (const std::string& place : step.Places) tip.spots.push_back(SpotOfPlace(place));
    for (const TutorialCell& cell : step.Cells) tip.spots.push_back(SpotOfCell(cell));
    if (step.Look.Hand == TutorialHandAnimationType::Move)
        if (const ObjectLogic* carried = game->Tutorials().FindPair(step.HandObject, step.OutCells, step.InCells).first)
            tip.cargo = IconOf(config, carried->Type, carried->Stage());
    return tip;
}

} // namespace MergeGame
