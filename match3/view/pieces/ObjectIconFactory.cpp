/*
 * Finds the picture for a piece from its data and shows it in a renderer. NameOfIcon() builds the
 * address from the type of the piece, its layers, direction and colour, and LoadIcon() loads it.
 * The two methods of the factory differ for pieces that can look broken: ConstructIcon() shows
 * their damage, while ConstructObjectiveIcon() shows the first kind of a group without it. Either
 * may return null, which ShowIcon() accepts.
 */
#include "match3/view/pieces/ObjectIconFactory.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "match3/rules/blockers/Boxes.h"
#include "match3/rules/blockers/Breakables.h"
#include "match3/rules/blockers/Tiles.h"
#include "match3/rules/elements/ColorComponent.h"
#include "match3/rules/kinds/Dart.h"
#include "match3/rules/mechanisms/BirdHouse.h"
#include "match3/rules/pieces/Rocket.h"
#include "puzzle/data/CellObjectGroupData.h"

#include <algorithm>
#include <utility>

namespace Puzzle::Match3 {

namespace {

// Pieces whose picture doesn't follow the naming scheme. An entry here overrides the rules in
// NameOfIcon().
constexpr std::pair<std::string_view, const char*> specialIcons[] = {{"ColorlessBomb", "boosters/Bomb"},
                                                                     {"ColorlessSeeker", "boosters/Seeker"},
                                                                     {"ColorLightning", "boosters/ColorBall"},
                                                                     {"BombStone", "match3/BombStone3"},
                                                                     {"UserActionToken", "ui/Moves"}};

/// Appends the number of layers, up to `maxCount`, to the name of an element that has more than one.
template <class TData>
void AddLayers(std::string& name, const IEntityData& data, int maxCount) {
    // Data of another type leaves the name unchanged, so the calls can follow one another without
    // checks. With a maximum of 3, one layer adds nothing, two add "2" and five add "3".
    const auto* layered = dynamic_cast<const TData*>(&data);
    if (layered && layered->Health > 1) name += std::to_string(std::min<int>(layered->Health, maxCount));
}

std::string NameOf(Color color) { return std::string(Base::NameOf(static_cast<ColorEnum>(color.ColorId()))); }

/// Returns the address of a piece's picture.
std::string NameOfIcon(const IEntityData& data) {
    for (auto& [piece, icon] : specialIcons)
        if (data.TypeId() == piece) return icon;
    // The steps from here on depend on their order: some replace the whole name and discard
    // earlier suffixes, others append to what is there.
    std::string name = "match3/" + std::string(data.TypeId());
    if (data.TypeId() == "Nut2") name = "match3/Nut"; // looks like a Nut with one layer less
    if (dynamic_cast<const BirdHouseCellObjectData*>(&data)) name = "match3/BirdHouse";
    AddLayers<TileCellObjectData>(name, data, 2);
    AddLayers<EggCellObjectData>(name, data, 3);
    if (const auto* melon = dynamic_cast<const WatermelonCellObjectData*>(&data); melon && melon->Health == 1)
        name = "match3/Watermelon2"; // cut open
    AddLayers<NutCellObjectData>(name, data, 3);
    AddLayers<Nut2CellObjectData>(name, data, 2);
    // The direction selects one of two pictures, and the name built from the type is dropped.
    if (const auto* rocket = dynamic_cast<const ColorlessRocketCellObjectData*>(&data))
        name = rocket->Direction == ColorlessRocketCellObjectDirection::Vertical ? "match3/RocketUpright"
                                                                                 : "match3/Rocket";
    if (const auto* dart = dynamic_cast<const DartCellObjectData*>(&data); dart && dart->Color.IsColorless())
        name += "Black";
    // Returns at once, because the layer number "1" has to follow the colour and the general
    // colour step below must not add to it. A colourless box goes on with its plain name.
    if (const auto* box = dynamic_cast<const ColorBoxCellObjectData*>(&data); box && !box->Color.IsColorless())
        return name + NameOf(box->Color) + "1";
    // Appends the colour for other pieces that have a colour component. Colourless ones keep the
    // name without a suffix.
    if (const auto* object = dynamic_cast<const ICellObjectData*>(&data))
        if (const auto color = object->TryGetComponent<ColorCellObjectComponentData>();
            color && !color->Color.IsColorless())
            name += NameOf(color->Color);
    return name;
}

/// Whether the piece looks broken from the start, because it has lost its first layer.
template <class... TData>
bool IsBroken(const IEntityData& data) {
    // The cast gives null for data of other types, so the result is true only if the data is one
    // of the listed types and has exactly one layer left.
    const auto hasLastLayer = [](const auto* piece) { return piece && piece->Health == 1; };
    return (hasLastLayer(dynamic_cast<const TData*>(&data)) || ...);
}

// A missing picture is logged with the type of the piece, and the caller gets null.
std::shared_ptr<Engine::Sprite> LoadIcon(const IEntityData& data, const std::string& name) {
    auto icon = Engine::App().content.Load<Engine::Sprite>(name);
    if (!icon) Engine::Log::Error("can't find icon for " + data.EntityTypeId().ToString());
    return icon;
}

} // namespace

std::shared_ptr<Engine::Sprite> ObjectIconFactory::ConstructIcon(const IEntityData& data) {
    const bool isBroken = IsBroken<VaseCellObjectData, ScrollBottleCellObjectData>(data);
    // A vase or scroll bottle with one layer gets the suffix "1", which AddLayers() would not add
    // for a single layer.
    return LoadIcon(data, NameOfIcon(data) + (isBroken ? "1" : ""));
}

std::shared_ptr<Engine::Sprite> ObjectIconFactory::ConstructObjectiveIcon(const CellObjectGroupData& group) {
    const auto& kinds = group.CellObjectDatas();
    // An empty group, or one whose first entry is null, gives null without an error in the log.
    return kinds.empty() || !kinds.front() ? nullptr : LoadIcon(*kinds.front(), NameOfIcon(*kinds.front()));
}

void ShowIcon(Engine::SpriteRenderer& renderer, std::shared_ptr<Engine::Sprite> icon) {
    renderer.sprite = std::move(icon);
    // A null icon clears the renderer's picture and leaves its size as it was.
    if (!renderer.sprite) return;
    const Base::Vector2 size = renderer.sprite->Size();
    renderer.sliced = true;
    // Scales the longer side to 1 and keeps the proportions: 120 x 80 becomes 1 x 0.67. The lower
    // limit of 0.01 avoids a division by zero for an empty sprite.
    renderer.size = size / std::max({size.x, size.y, 0.01f});
}

} // namespace Puzzle::Match3
