/*
 * Draws the level editor's marks on a canvas that stands in the world as a child of the game view.
 * Places are cell coordinates times CellSize, and the canvas is scaled down by the same factor, so
 * that marks stay on their cells. Show() rebuilds the layer of the level, with rulers, texts and
 * portal lines, while ShowMarks() replaces a layer of its own, so that marked cells can change
 * without redrawing the level. The first ShowFade() with holes needs that second layer, so
 * ShowMarks() must come before it.
 */
#include "match3/editor/BoardMarks.h"

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/content/CopyOf.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Sprite.h"
#include "engine/text/Text.h"
#include "engine/ui/Build.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "match3/rules/blockers/GrassAndFlower.h"
#include "match3/rules/blockers/IronChain.h"
#include "match3/rules/board/CellModifiers.h"
#include "match3/rules/board/Chip.h"
#include "match3/rules/elements/Health.h"
#include "match3/rules/movement/GravityFlow.h"
#include "match3/rules/movement/MigratoryVoid.h"
#include "match3/rules/movement/Portal.h"
#include "match3/screen/guide/FadePresenter.h"
#include "match3/tools/ToolPointer.h"
#include "puzzle/board/Board.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <string>
#include <utility>

namespace Puzzle::Match3 {

using namespace Engine;
using Base::Vector2;

namespace {

constexpr float CellSize = 100; // in units of the canvas
constexpr Base::Color HoleColor(0, 0, 0, 0.45f), RulerColor(0.1f, 0.12f, 0.16f, 0.8f), NoColor(0, 0, 0, 0);

struct Corner {
    Vector2 position;
    float size;
};
// Offsets from the middle of a cell, whose edges are 50 units away, with the font size. Each kind
// of text has its own corner, so that all four fit into one cell.
constexpr Corner HealthCorner{{30, -32}, 36}, CoverCorner{{-30, -32}, 36}, ModifiersCorner{{-30, 34}, 24},
    FlowCorner{{30, 32}, 26};

constexpr std::pair<Direction, char> Arrows[] = {
    {Direction::Up, '^'}, {Direction::Right, '>'}, {Direction::Bottom, 'v'}, {Direction::Left, '<'}};

// Adds nothing for an empty text, so callers can pass on what the ...TextOf() functions return
// without a check.
void Write(SceneObject& box, const std::string& text, Corner corner) {
    if (text.empty()) return;
    Text& label = AddChild<Text>(box, "Text", {130, 50});
    label.Rectangle().SetAnchoredPosition(corner.position);
    label.SetText(text);
    label.SetFontSize(corner.size);
    label.OwnMaterial().SetColor("_OutlineColor", {0, 0, 0, 1});
    label.OwnMaterial().SetFloat("_OutlineWidth", 0.3f);
    // The label is 130 wide and reaches beyond its cell of 100, so it would catch touches meant
    // for the neighbours.
    label.takesTouches = false;
}

// Returns one arrow for each direction of the flow, in the order of Arrows: a flow to the right
// and the bottom gives ">v". A dot means that the cell has no flow.
std::string FlowTextOf(const Cell& cell) {
    const Direction flow = GetFlowDirection(cell);
    std::string arrows = flow == Direction::None ? "•" : "";
    for (auto& [direction, arrow] : Arrows)
        if (Has(flow, direction)) arrows += arrow;
    return arrows;
}

/// True if the colour of a chip is only chosen when the level begins.
bool HasRandomChip(const Cell& cell) {
    const auto* chip = cell.GetFirstObject<IChipCellObject>();
    return chip && chip->Color().IsColorless();
}

// Returns "B" if boosters are barred, "S" if reshuffling is, "BS" for both, and nothing for a cell
// without modifiers.
std::string ModifiersTextOf(const Cell& cell) {
    const auto* modifiers = cell.GetComponent<ICellModifierCellComponent>();
    if (!modifiers) return "";
    return std::string(modifiers->Has(CellModifier::NoBooster) ? "B" : "") +
           (modifiers->Has(CellModifier::NoReshuffle) ? "S" : "");
}

/// True for elements that lie over or behind other pieces, which makes it hard to see their health.
bool IsCover(const ICellObject& object) {
    const std::string& kind = object.TypeId().Id;
    return kind == GrassCellObjectData::Name || kind == FlowerCellObjectData::Name ||
           kind == IronChainCellObjectData::Name;
}

// Lists the health of every cover in the cell, separated by spaces. Unlike HealthTextOf(), it also
// shows a health of 1: two covers with 2 and 1 give "2 1".
std::string CoverTextOf(const Cell& cell) {
    std::string text;
    for (const ICellObject* object : cell.Objects())
        if (const auto* health = object->GetComponent<IHealthCellObjectComponent>(); health && IsCover(*object))
            text += (text.empty() ? "" : " ") + std::to_string(health->Health());
    return text;
}

/// Returns the health of the topmost element that has any, or an empty text if one hit is enough, or if CoverTextOf()
/// shows it. For a portal, returns the number of its pair, or "?" if it has no partner.
std::string HealthTextOf(const Cell& cell) {
    if (const auto* portal = cell.GetFirstObject<IPortalCellObject>()) {
        const auto pairs = cell.Owner().GetComponent<IPortalBoardComponent>()->GetPairs();
        // Compares addresses, because a pair is recognised by the very portal object that stands
        // in this cell.
        const auto found = std::ranges::find_if(
            pairs, [&](const auto& pair) { return &pair.Entrance == portal || &pair.Exit == portal; });
        // Pairs are counted from 0, so the first one shows "in 0" at its entrance and "out 0" at
        // its exit. The number is a place in the list and can change when pairs are added or
        // removed.
        const std::string number = found == pairs.end() ? "?" : std::to_string(found - pairs.begin());
        return (portal->PortalType() == PortalType::Entrance ? "in " : "out ") + number;
    }
    const ICellObject* top = cell.FindTopObject<IHealthCellObjectComponent>();
    // Only the topmost element with health counts. If it is a slave part or a cover, the text
    // stays empty, and no element below it is tried.
    const bool isMainPart = top && top->BehaviourType() != CellObjectBehaviour::Slave && !IsCover(*top);
    const int health = isMainPart ? top->GetComponent<IHealthCellObjectComponent>()->Health() : 0;
    return health > 1 ? std::to_string(health) : "";
}

/// Draws an element that has no view in the game.
void AddVoid(SceneObject& box) {
    Image& icon = AddChild<Image>(box, "Void", {CellSize - 20, CellSize - 20});
    icon.SetSprite(App().content.Load<Sprite>("editor/Void"));
    icon.takesTouches = false;
}

void Remove(const Engine::Ref<SceneObject>& marks) {
    if (!marks) return;
    marks->SetActive(false); // else they are drawn for one more frame, together with the new ones
    marks->Destroy();
}

} // namespace

BoardMarks::BoardMarks(SceneObject& gameView, Camera& camera, LineClicked lineClicked)
    : lineClicked(std::move(lineClicked)), camera(camera) {
    Canvas& newCanvas = AddCanvas("Marks");
    newCanvas.SetStandsInWorld(true);
    newCanvas.SetCamera(&camera);
    newCanvas.SetLayer(SortingLayer::UI);
    newCanvas.SetOrder(-1);
    canvas = &newCanvas.Object();
    // As a child of the game view, the canvas follows it. The local position, rotation and scale
    // are then set so that 100 units of the canvas are one unit of the view.
    canvas->SetParent(&gameView, Keep::Local);
    canvas->SetLocalPosition({});
    canvas->SetLocalRotation({});
    canvas->SetLocalScale({1 / CellSize, 1 / CellSize, 1});
    // Built here and not in the initializer list, because it needs the canvas made above.
    borderPreview.emplace(*canvas);
}

// The canvas belongs to the scene, so it must be destroyed here, together with the marks on it,
// whose click handlers use this object. It may be gone already if the game view went first.
BoardMarks::~BoardMarks() {
    if (canvas) canvas->Destroy();
}

// Adds a box over a cell: cell (2, 3) has its middle at (200, 300). The box is 4 units smaller
// than the cell, which leaves a gap between neighbours, and lets touches through to the board.
SceneObject& BoardMarks::AddBox(SceneObject& parent, CellPosition cell, Base::Color color) const {
    Image& box = AddChild<Image>(parent, "Cell", {CellSize - 4, CellSize - 4});
    box.Rectangle().SetAnchoredPosition(Vector2(static_cast<float>(cell.X), static_cast<float>(cell.Y)) * CellSize);
    box.SetColor(color);
    box.takesTouches = false;
    return box.Object();
}

void BoardMarks::Show(const Board& board) {
    Remove(levelMarks);
    levelMarks = &AddChild<RectTransform>(*canvas, "Level", {}).Object();
    // A new child comes last and is drawn on top. Moved to the front of the list, a redrawn level
    // stays beneath the marked cells, the border bar, the fade and the text.
    levelMarks->SetAsFirstSibling();
    AddRulers(board);
    AddCells(board);
    AddPortalLines(board);
}

/// Draws a line from the entrance to the exit of each pair of portals.
void BoardMarks::AddPortalLines(const Board& board) const {
    const auto* portals = board.GetComponent<IPortalBoardComponent>();
    for (const auto& [entrance, exit] : portals ? portals->GetPairs() : std::vector<IPortalBoardComponent::Pair>()) {
        const auto pointOf = [](const IPortalCellObject& portal) {
            const auto [x, y] = portal.Owner()->Position();
            return Vector2(static_cast<float>(x), static_cast<float>(y)) * CellSize;
        };
        // The line is a bar as long as the distance, centred between both portals and then turned.
        // From cell (1, 5) to (4, 1), delta is (300, -400), which gives a length of 500, the
        // middle (250, 300) and about -53 degrees.
        const Vector2 from = pointOf(entrance), delta = pointOf(exit) - from;
        Image& line = AddChild<Image>(*levelMarks, "Portal", {delta.Length(), 6});
        line.Rectangle().SetAnchoredPosition(from + delta / 2);
        line.Object().SetLocalEuler({0, 0, std::atan2(delta.y, delta.x) * 180 / std::numbers::pi_v<float>});
        line.SetColor({0.75f, 0.5f, 1, 0.6f});
        line.takesTouches = false;
    }
}

void BoardMarks::ShowRulers(bool areShown) {
    // Remembered, because each Show() builds new rulers, which must start with the same
    // visibility.
    hasRulers = areShown;
    if (rulers) rulers->SetActive(areShown);
}

void BoardMarks::AddRulers(const Board& board) {
    rulers = &AddChild<RectTransform>(*levelMarks, "Rulers", {}).Object();
    rulers->SetActive(hasRulers);
    const auto add = [this](CoordGridDirection direction, int line, CellPosition cell) {
        SceneObject& box = AddBox(*rulers, cell, RulerColor);
        // A number on the horizontal axis is an x and so names a column; its box stands beyond the
        // last row, while those of rows stand left of x = 0.
        const bool isColumn = direction == CoordGridDirection::Horizontal;
        box.Rectangle()->SetSize(isColumn ? Vector2(CellSize - 4, 50) : Vector2(50, CellSize - 4));
        // The box is only 50 deep, so in the middle of its outer cell it would stand apart from
        // the board. Moved by 20, its near edge is 55 units from the middle of the outermost cell,
        // just clear of that cell's box, which ends at 48.
        const Vector2 towardsBoard = isColumn ? Vector2(0, -20) : Vector2(20, 0);
        box.Rectangle()->SetAnchoredPosition(box.Rectangle()->AnchoredPosition() + towardsBoard);
        box.Get<Image>()->takesTouches = true;
        box.SetName((isColumn ? "Column " : "Row ") + std::to_string(line));
        // The place on the screen is worked out at the click, so it is right even if the camera
        // has moved since. The reference to the box stays valid because the handlers belong to a
        // component of that box.
        const auto click = [this, direction, line, &box] {
            lineClicked(direction, line, camera.WorldToScreen(box.Position()).XY());
        };
        auto& clickable = box.Add<ClickableObject>();
        clickable.RightMouseClick.Subscribe(click).Release();
        clickable.FingerClick.Subscribe(click).Release(); // a finger has no second button
        Write(box, std::to_string(line), {{}, 30});
    };
    for (int x = 0; x < board.Width(); ++x) add(CoordGridDirection::Horizontal, x, {x, board.Height()});
    for (int y = 0; y < board.Height(); ++y) add(CoordGridDirection::Vertical, y, {-1, y});
}

void BoardMarks::AddCells(const Board& board) const {
    for (const Cell& cell : board.AllCells()) {
        std::string flow = FlowTextOf(cell);
        if (HasRandomChip(cell)) flow += "?";
        const std::string modifiers = ModifiersTextOf(cell), health = HealthTextOf(cell), cover = CoverTextOf(cell);
        // An active cell gets a box too, but a transparent one, which only carries the texts.
        SceneObject& box = AddBox(*levelMarks, cell.Position(), cell.IsActive() ? NoColor : HoleColor);
        if (cell.GetFirstObject<IMigratoryVoidCellObject>()) AddVoid(box);
        Write(box, flow, FlowCorner);
        Write(box, modifiers, ModifiersCorner);
        Write(box, health, HealthCorner);
        Write(box, cover, CoverCorner);
    }
}

// Replaces all earlier marks. An empty list clears them but still leaves an empty layer, which
// ShowFade() can move to the front.
void BoardMarks::ShowMarks(const std::vector<Mark>& marks) {
    Remove(cellMarks);
    cellMarks = &AddChild<RectTransform>(*canvas, "Marked", {}).Object();
    for (const Mark& mark : marks) {
        SceneObject& box = AddBox(*cellMarks, mark.Cell, mark.Color);
        Write(box, mark.Text, {{}, 22});
    }
}

void EditorBorderPreviewView::Show(bool state) {
    isShown = state;
    if (!state && bar) bar->SetActive(false);
}

void EditorBorderPreviewView::SetPreviewPosition(std::optional<BorderPosition> border) {
    if (!isShown) return;
    // The bar is made at the first use and then only moved, resized or hidden.
    if (!bar) {
        Image& image = AddChild<Image>(*cells, "Border", {});
        image.SetColor({0.2f, 1, 0.3f, 0.6f});
        image.takesTouches = false;
        bar = &image.Object();
    }
    bar->SetActive(border.has_value());
    if (!border) return;
    constexpr float Thickness = 24;
    const bool isUpright = border->Align() == BorderAlign::Vertical;
    bar->Rectangle()->SetSize(isUpright ? Vector2(Thickness, CellSize) : Vector2(CellSize, Thickness));
    // X counts whole cells and Y half cells. An upright border with X = 3, Y = 5 lands at (250,
    // 200), the left edge of cell (3, 2); a flat one with X = 3, Y = 4 lands at (300, 150),
    // between rows 1 and 2.
    bar->Rectangle()->SetAnchoredPosition(
        Vector2(static_cast<float>(border->X) - (isUpright ? 0.5f : 0), static_cast<float>(border->Y) / 2 - 0.5f) *
        CellSize);
}

// --- preview of a tutorial step

void BoardMarks::ShowFade(const Board& board, const std::optional<std::vector<CellPosition>>& holes) {
    if (!holes) {
        if (fade) fade->Object().Destroy();
        return;
    }
    const auto [minX, maxX, minY, maxY] = board.Bounds();
    const auto corner = [](int x, int y) {
        return Vector2(static_cast<float>(x) - 0.5f, static_cast<float>(y) - 0.5f) * CellSize;
    };
    // The bounds include their last cell, hence the + 1. For columns and rows 0 to 8, the corners
    // are (-50, -50) and (850, 850), and the middle is (400, 400).
    const Vector2 from = corner(minX, minY), to = corner(maxX + 1, maxY + 1), middle = (from + to) / 2;
    // Later calls only change the holes of the fade that is there, so it does not fade in again at
    // each step.
    if (!fade) {
        fade = &CopyOf<FadePresenter>("match3/GuideFade", canvas.Get());
        fade->Rectangle().Place({0.5f, 0.5f}, middle, to - from);
        fade->FadeIn();
        // The new fade would otherwise cover the marked cells.
        cellMarks->SetAsLastSibling();
    }
    constexpr float cornerRadius = 18; // in units of the canvas
    std::vector<FadePresenter::Hole> openHoles;
    for (const CellPosition cell : *holes) {
        // Holes are measured from the middle of the fade: with the middle at (400, 400), cell (0,
        // 0) starts at (-450, -450).
        const Vector2 low = corner(cell.X, cell.Y) - middle;
        openHoles.push_back({{low.x, low.y, CellSize, CellSize}, cornerRadius});
    }
    fade->SetHoles(std::move(openHoles));
}

void BoardMarks::ShowText(const std::string& words, Vector2 point, std::function<void(Vector2)> moved) {
    HideText();
    Image& box = AddChild<Image>(*canvas, "Said", {460, 150});
    text = &box.Object();
    box.SetColor({0.1f, 0.2f, 0.4f, 0.85f});
    box.Rectangle().SetAnchoredPosition(point * CellSize);
    AddText(box.Object(), words, 34);
    box.Object()
        .Add<UIDragHandler>()
        .Drag
        .Subscribe([&box, moved = std::move(moved)](Vector2 delta) {
            // Reports where the drag would put the box, without setting its position here. Calling
            // ShowText() again with that point places it there. A box at (250, 300) dragged by
            // (50, 0) reports (3, 3).
            moved((box.Rectangle().AnchoredPosition() + delta) / CellSize);
        })
        .Release();
}

void BoardMarks::HideText() {
    if (text) text->Destroy();
}

} // namespace Puzzle::Match3
