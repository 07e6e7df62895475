/*
 * Polls the tutorials of a running game and turns the current step into a tip with its text, look
 * and spots. A spot is a function, not a rectangle: it looks up its cell, item or place each time
 * it is called, so it follows what moves and returns nothing while there is nothing to point at.
 * Show has to supply the game first; until then, and while the game can't be played, no step is
 * taken up.
 */
#include "merge/window/TutorialPanel.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Canvas.h"
#include "engine/window/Screen.h"

namespace MergeGame {

using Dodi::Spot;
using Dodi::TutorialHandAnimationType;

void TutorialPanel::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, tips, lowPlace);
}

void TutorialPanel::OnInitialize() {
    connections += tips->Touched.Subscribe([this](bool isBesideSpots) {
        // Only a step that blocks touches and also dims the screen reports a touch beside its
        // spots, under the event type that it names.
        const bool isBlocking = shownStep && shownStep->shouldBlockRaycasts && shownStep->Look.fadePower > 0;
        if (isBesideSpots && isBlocking && game && game->GameStarted())
            game->Board().Happened.Raise(shownStep->eventTypeIfRaycastsBlocked, nullptr);
    });
}

void TutorialPanel::Show(MergeController& newGame) {
    game = &newGame;
    // Forgets the step of the previous game, so that the next Update treats the current step as
    // new.
    shownStep = nullptr;
    tips->Hide();
    tips->SetTouchFilter([game = game] { return game && game->GameStarted() && game->Control().MovingObject(); });
}

void TutorialPanel::Update() {
    const bool isPlaying = game && game->IsPlayable(); // no tutorials while the board appears
    const TutorialStep* const step = isPlaying ? game->Tutorials().CurrentStep() : nullptr;
    // Steps are compared by address, so a tip is built once per step and not at every update.
    // After that only its spots can react to changes on the board.
    if (step == shownStep) return;
    const bool keepsText = shownStep && !shownStep->HideOnExit, keepsFade = shownStep && !shownStep->hideFadeOnExit;
    const bool staysUntilNext = !step && isPlaying && (keepsText || keepsFade) && game->Tutorials().HasActiveTutorial();
    if (step) {
        tips->Show(TipFor(*step));
        if (!step->Look.sound.empty()) game->PlaySound(step->Look.sound);
    } else if (staysUntilNext) {
        // shownStep keeps its value here, so this branch runs again at each update and still knows
        // what to keep. If it were cleared, the next Update would find null equal to null and
        // return, and the leftovers would stay even after the tutorial has ended.
        return tips->HideHandAndArrow(keepsText, keepsFade);
    } else {
        tips->Hide();
    }
    shownStep = step;
}

// --- spots of a step

/// Returns the spot of a TutorialPlace: the first visible one with this name, or the one whose number or kind follows
/// the name.
static Spot SpotOfPlace(const std::string& name) {
    // With "quest 2" the id is "quest" and the number 2, which means the third visible place,
    // since counting starts at 0. With "quest big" the kind has to match instead, and with plain
    // "quest" the first visible place is taken.
    const std::size_t space = name.find(' ');
    const std::string kind = space == std::string::npos ? "" : name.substr(space + 1);
    const auto number = Base::ParseNumber<int>(kind);
    return [id = name.substr(0, space), kind, number]() -> std::optional<Base::Rect> {
        int remaining = number.value_or(0);
        for (const TutorialPlace* place : Engine::App().scenes.FindAll<TutorialPlace>()) {
            const bool matches = place->id == id && (kind.empty() || number || place->kind == kind);
            const auto area = matches ? Dodi::SpotOf(place->Object())() : std::nullopt;
            // The area is tested first, so `remaining` drops only for places that are visible.
            if (area && remaining-- == 0) return area;
        }
        return {};
    };
}

Spot TutorialPanel::SpotOfScreen(const TutorialStep::ScreenArea& area) const {
    return [this, area]() -> std::optional<Base::Rect> {
        const float pixels = Object().GetAbove<Engine::Canvas>()->Outermost().PixelsPerUnit();
        const Base::Vector2 middle = Engine::App().screen.Size() * area.viewportPos + area.anchoredPos * pixels;
        return Base::Rect{middle.x, middle.y, 0, 0};
    };
}

Spot TutorialPanel::SpotOfCell(const TutorialCell& cell) const {
    return [game = game, cell]() -> std::optional<Base::Rect> {
        if (!game || !game->GameStarted()) return {};
        const Base::Vector3 middle(static_cast<float>(cell.X), static_cast<float>(cell.Y), 0);
        return Dodi::SpotOf(game->Camera(), game->View().Object().LocalToWorld(middle), 1)();
    };
}

/// Returns one spot around all cells.
Spot TutorialPanel::SpotAround(const std::vector<TutorialCell>& cells) const {
    std::vector<Spot> spots;
    for (const TutorialCell& cell : cells)
        if (game->Board().GetCell(cell.X, cell.Y)) spots.push_back(SpotOfCell(cell));
    return [spots]() -> std::optional<Base::Rect> {
        std::optional<Base::Rect> bounds;
        for (const Spot& spot : spots) {
            const auto area = spot();
            // One cell without an area hides the whole spot, so that it doesn't frame just a part
            // of the cells.
            if (!area) return {};
            const Base::Rect old = bounds.value_or(*area);
            const float x = std::min(old.x, area->x), y = std::min(old.y, area->y);
            bounds =
                Base::Rect{x, y, std::max(old.Max().x, area->Max().x) - x, std::max(old.Max().y, area->Max().y) - y};
        }
        return bounds;
    };
}

Spot TutorialPanel::SpotOfFound(std::function<const CellLogic*()> find) const {
    return [this, game = game, find = std::move(find)]() -> std::optional<Base::Rect> {
        const CellLogic* const cell = game && game->GameStarted() ? find() : nullptr;
        return cell ? SpotOfCell({cell->X, cell->Y})() : std::nullopt;
    };
}

Spot TutorialPanel::Resized(Spot spot, Base::Vector2 size) const {
    return [this, spot = std::move(spot), size]() -> std::optional<Base::Rect> {
        const auto area = spot();
        if (!area) return {};
        // With 2 pixels per unit, a size of 30 units becomes 60 pixels; around a middle of 120 the
        // area then starts at 90. The old size of the area no longer matters.
        const Base::Vector2 pixels = size * Object().GetAbove<Engine::Canvas>()->Outermost().PixelsPerUnit(),
                            low = area->Center() - pixels / 2;
        return Base::Rect{low.x, low.y, pixels.x, pixels.y};
    };
}

static const CellLogic* CellOf(const ObjectLogic* item) { return item ? item->Cell : nullptr; }

// Chooses one source for the hand: a named place goes before a cell, and a cell before a kind of
// object. The finders refer to the step and the tutorials instead of copying them, so both have to
// live as long as the spots.
void TutorialPanel::AddHandSpots(const TutorialStep& step, std::vector<Spot>& spots) const {
    const auto& tutorials = game->Tutorials();
    if (!step.HandPlace.empty()) return spots.push_back(SpotOfPlace(step.HandPlace));
    if (step.HandCell) return spots.push_back(SpotOfCell(*step.HandCell));
    if (step.HandObject == ObjectType::None) return;
    if (step.Look.Hand == TutorialHandAnimationType::None)
        return spots.push_back(SpotOfFound([&] { return CellOf(tutorials.FindOfKind(step.HandObject)); }));
    if (step.Look.Hand != TutorialHandAnimationType::Move)
        return spots.push_back(
            SpotOfFound([&] { return CellOf(tutorials.FindToTap(step.HandObject, step.needSpawner)); }));
    const auto pair = [&] { return tutorials.FindPair(step.HandObject, step.OutCells, step.InCells); };
    // The dragged item has to come before its partner.
    spots.push_back(SpotOfFound([pair] { return CellOf(pair().first); }));
    spots.push_back(SpotOfFound([pair] { return CellOf(pair().second); }));
}

std::optional<Base::Vector2> TutorialPanel::TextPosition(const TutorialStep& step) const {
    if (step.TextOver == TutorialItem::None) {
        const auto root = SpotOfPlace(step.tutorialRootID)();
        if (!root) return step.Look.TextPlace;
        const Base::Vector2 middle = root->Center(), screen = Engine::App().screen.Size();
        return Base::Vector2(middle.x / screen.x, middle.y / screen.y);
    }
    const CellLogic* const cell = game->Tutorials().FindCell(step.TextOver);
    if (!cell) return {};
    constexpr int UpperRows = 6, RowsAboveLowest = 3;
    float offset = step.baseOffset;
    if (step.TextOver == TutorialItem::Selected || step.TextOver == TutorialItem::LastCreated) {
        if (cell->Y >= RowsAboveLowest) return lowPlace;
    } else if (cell->Y >= UpperRows) {
        // In the upper rows the text changes sides: an offset of 150 becomes -150, and then the
        // extra distance for the pig isn't added.
        offset = -offset;
    }
    constexpr float EarsOfPig = 50;
    if (step.TextOver == TutorialItem::Pig && offset > 0) offset += EarsOfPig;
    const Base::Vector3 middle = game->View().Object().LocalToWorld({cell->Center(), 0});
    const float height = game->Camera().GetView().WorldToViewport(middle).y;
    // An offset of 100 units at 2 pixels per unit is 200 pixels, which is 0.1 of a screen 2000
    // pixels high.
    const float pixels = offset * Object().GetAbove<Engine::Canvas>()->Outermost().PixelsPerUnit();
    return Base::Vector2(step.viewportX, height + pixels / Engine::App().screen.Size().y);
}

Dodi::Tip TutorialPanel::TipFor(const TutorialStep& step) const {
    const MainConfig& config = game->Board().Config;
    // An entry for the current skin replaces the general text unless it is empty. A missing entry
    // is logged only if the step has texts for other skins.
    const auto skinText = step.SkinTexts.find(config.SkinType);
    if (skinText == step.SkinTexts.end() && !step.SkinTexts.empty())
        Engine::Log::Message(Base::Format("No data found for currentSkin={0} in {1}", config.SkinType, step.Text));
    const bool hasOwnText = skinText != step.SkinTexts.end() && !skinText->second.empty();
    Dodi::Tip tip{.text = hasOwnText ? skinText->second : step.Text, .look = step.Look};
    tip.look.TextPlace = TextPosition(step);
    if (step.TextOver != TutorialItem::None && !tip.look.TextPlace) {
        Engine::Log::Error("Object doesn't exists. Try to use default bubble action instead.");
        tip.text.clear();
    }
    const bool isAboutSelected = step.TextOver == TutorialItem::Selected || step.TextOver == TutorialItem::LastCreated;
    if (isAboutSelected) tip.look.needShowAnimation = !game->Tutorials().IsTutorialComplete(step.deleteTutorialId);
    constexpr float Darkness = 0.8f; // for all steps with dimming
    if (tip.look.fadePower > 0) tip.look.fadePower = Darkness;
    using enum TutorialItem;
    const bool isSpecial = step.Item == Pig || step.Item == Accelerator || step.Item == Bubble;
    if (isSpecial) tip.look.maskOffset = tip.look.maskOffset * 2;           // is doubled for these items
    tip.look.animateFadeMovement &= !isSpecial && step.ScreenAreas.empty(); // fixed areas are bright at once
    tip.look.takesTouches = step.shouldBlockRaycasts;
    tip.look.sound.clear(); // the board plays it
    AddHandSpots(step, tip.spots);
    // A mask of 200 units with a margin of 10 is requested as 180, since 10 are added again on
    // each side.
    const Base::Vector2 margins = tip.look.maskMargin * 2; // Tips adds them to all areas
    if (step.Item != TutorialItem::None) {
        const Spot cell = SpotOfFound([this, &step] { return game->Tutorials().FindCell(step.Item); });
        tip.spots.push_back(isSpecial ? Resized(cell, step.maskSize - margins) : cell);
    }
    for (const std::string& place : step.Places) tip.spots.push_back(SpotOfPlace(place));
    if (!step.Cells.empty()) tip.spots.push_back(SpotAround(step.Cells));
    for (const TutorialStep::ScreenArea& area : step.ScreenAreas)
        tip.spots.push_back(Resized(SpotOfScreen(area), area.maskSize - margins));
    // The picture is looked up once, when the tip is built, while the hand's spots go on
    // searching. Without a pair the hand carries nothing.
    if (step.Look.Hand == TutorialHandAnimationType::Move)
        if (const ObjectLogic* draggedItem =
                game->Tutorials().FindPair(step.HandObject, step.OutCells, step.InCells).first)
            tip.cargo = IconOf(config, draggedItem->Type, draggedItem->Stage());
    return tip;
}

} // namespace MergeGame
