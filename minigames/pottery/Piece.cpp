/*
 * Keeps a piece in two forms, as records (clay, glaze, paint layers, `ornaments`) and as scene
 * objects (`placed`), and passes changes on to the Pot. The records survive while the piece is
 * bare; the scene objects are destroyed and later built again from them. SetBare() switches
 * between both states, and a sample can stand in for the real shape meanwhile. Surface and paint
 * share `uvStart`, so it is chosen before the first layer of paint exists and then stays fixed.
 */
#include "minigames/pottery/Piece.h"

#include "base/Random.h"
#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "minigames/pottery/MinigameRestorableData.h"

#include <algorithm>

namespace QuonMinigames::Potter {

void Piece::BeginAnew() {
    // The assignment below puts `lastBlank` back to -1 with the rest of the state. It is carried
    // over so that NextBlank() can still avoid the previous contour.
    const int previousBlank = lastBlank;
    *this = Piece(*pot, *environment, *settings);
    lastBlank = previousBlank;
    for (auto& child : pot->Object().Children()) child->Destroy();
    const Contour blank = NextBlank();
    pot->Init(*settings, environment->TypeOfMesh(), TurningObjectParameters(*settings, blank.height));
    const MeshType type = environment->TypeOfMesh();
    pot->Shape().Reset(1, blank.radiuses, blank.height, type == MeshType::Turning ? 0 : 1, type == MeshType::Plafond);
    ShowClay();
}

void Piece::GoOnWith(const MinigameRestorableData& begun, bool isHard) {
    *this = Piece(*pot, *environment, *settings);
    isFresh = false;
    pot->Init(*settings, environment->TypeOfMesh(), begun.Shape);
    SetClay(begun.ClayID);
    // `isBare` is true again after the assignment above, so glaze, paint and ornaments are only
    // recorded here; SetBare(false) makes them visible.
    glaze = begun.MaterialID;
    uvStart = begun.uvStart;
    ornaments = begun.ChosenOrnaments;
    // With `fittedShape` set, ShowPaintAndOrnaments() leaves the ornaments as recorded if the
    // shape is still alike. Otherwise it is empty, and they are fitted when they are next shown.
    if (isHard) fittedShape = begun.Shape;
    for (std::size_t i = 0; i < PaintKinds; ++i)
        if (begun.Painted[i].paint) paint[i] = std::make_shared<PaintLayer>(begun.Painted[i]);
}

std::shared_ptr<MinigameRestorableData> Piece::Record() const {
    // While a sample is on the wheel, the pot holds the sample's shape, and the real one is in
    // `hiddenShape`.
    auto data = std::make_shared<MinigameRestorableData>(hiddenShape.value_or(pot->Shape()));
    data->ClayID = clay;
    data->MaterialID = glaze;
    for (std::size_t i = 0; i < PaintKinds; ++i)
        if (paint[i]) data->Painted[i] = paint[i]->Textures();
    data->uvStart = uvStart;
    data->ChosenOrnaments = ornaments;
    if (ornaments.decorID && placed.decor) data->ChosenOrnaments.decorData = PoseOf(*placed.decor);
    data->MainRotation = pot->Object().Euler().y;
    return data;
}

// --- shape

Contour Piece::NextBlank() {
    const SculptingGameplaySettings& sculpting = environment->Sculpting;
    const TurningObjectParameters plain(*settings, sculpting.PotDefaultHeight);
    const int rows = plain.Rows(), count = static_cast<int>(sculpting.DefaultContours.size());
    if (sculpting.MustRecalculateRadiuses) {
        // Element 0 stays 0, as the loop starts at 1. With 4 rows, the curves are read at 0.25,
        // 0.5, 0.75 and 1; limits of 1 and 3 give a radius of 2.
        std::vector<float> middle(std::size_t(rows) + 1);
        for (std::size_t row = 1; row < middle.size(); ++row) {
            const float fraction = float(row) / float(rows);
            middle[row] = (sculpting.PotMinRadiusCurve.At(fraction) + sculpting.PotMaxRadiusCurve.At(fraction)) / 2;
        }
        return {std::move(middle), (sculpting.PotMinHeight + sculpting.PotMaxHeight) / 2};
    }
    if (count == 0) return {plain.Contour(), plain.Height()};
    const int previousBlank = lastBlank;
    // Draws again while the result equals the previous one: after a 2, another 2 is rejected and a
    // 0 is taken. With a single contour this would never end, hence `count > 1`.
    do lastBlank = Engine::App().random.Integer(0, count);
    while (lastBlank == previousBlank && count > 1);
    return {sculpting.DefaultContours[std::size_t(lastBlank)].Rows(rows), plain.Height()};
}

void Piece::ShowSample(TurningObjectParameters sample) {
    hiddenShape = pot->Shape();
    pot->Init(*settings, environment->TypeOfMesh(), std::move(sample));
    ShowClay();
}

// Needs a preceding ShowSample(), since `hiddenShape` is dereferenced unchecked. Emptying it makes
// Record() read the pot's shape again.
void Piece::HideSample() {
    pot->Init(*settings, environment->TypeOfMesh(), *std::exchange(hiddenShape, std::nullopt));
    ShowClay();
}

void Piece::SetBare(bool value) {
    if (std::exchange(isBare, value) != value) {
        if (value)
            HidePaintAndOrnaments();
        else
            ShowPaintAndOrnaments();
    }
}

void Piece::HidePaintAndOrnaments() {
    for (auto* objects : {&placed.props, &placed.handles})
        for (auto& object : *objects) DestroyOrnament(object);
    DestroyOrnament(placed.decor);
    DestroyOrnament(placed.lamp);
    placed = {};
    ornaments.decorData.clear(); // the flowers will be arranged anew
    // Remembered for ShowPaintAndOrnaments(), which fits the ornaments again only if the shape has
    // changed by then.
    fittedShape = pot->Shape();
    pot->SetPaint({}, uvStart);
    pot->SetGlow(Base::Color::Clear);
}

// The order matters: the surface settles `uvStart`, the records are fitted to the new shape, the
// objects are built from those records, and the paint comes last with the final `uvStart`.
void Piece::ShowPaintAndOrnaments() {
    const bool isClay = environment->TypeOfMinigame() == MinigameType::Potter;
    if (isClay || glaze >= 0) ShowSurface(); // without a glaze, wood and glass keep their look
    if (!fittedShape || !pot->Shape().IsAlike(*fittedShape))
        FitToShape(*pot, environment->Ornaments,
                   environment->SegmentCount(environment->RingSegments(), pot->Shape().Height()), ornaments);
    placed = Potter::AddOrnaments(*pot, environment->Ornaments, ornaments, glaze, Surface().HandleSurface());
    if (placed.lamp) SetLampLight(*pot, *placed.lamp, *Lamp(), Lamp()->decorationStateLightRange);
    ShowPaint();
}

// --- clay and glaze

void Piece::SetClay(int index) {
    clay = index;
    pot->SetMaterial(environment->Clay(clay));
}

bool Piece::SetGlaze(int index) {
    if (std::exchange(glaze, index) == index) return false;
    ShowSurface(false);
    // Handles keep their objects and only get the new surface, whereas the lamp is built anew,
    // because AddLamp() takes the glaze.
    for (auto& handle : placed.handles)
        if (handle) SetSurface(*handle, Surface().HandleSurface());
    MountLamp();
    return true;
}

void Piece::ShowSurface(bool immediately) {
    ChooseUvStart();
    pot->SetMaterial(Surface(), immediately, uvStart);
}

void Piece::ChooseUvStart() {
    if (std::ranges::any_of(paint, [](const auto& layer) { return bool(layer); })) return; // the paint would move
    const auto& sculpting = environment->Sculpting;
    uvStart = Surface().CalculateMinUV(pot->Shape().Height(), sculpting.PotMinHeight, sculpting.PotMaxHeight);
}

// --- paint

void Piece::ShowPaint() {
    Paintings textures;
    for (std::size_t i = 0; i < PaintKinds; ++i)
        if (paint[i]) textures[i] = paint[i]->Textures();
    pot->SetPaint(textures, uvStart, environment->AreBandsOnTop());
}

PaintLayer& Piece::Paint(PaintKind kind) {
    auto& layer = paint[std::size_t(kind)];
    if (!layer) {
        // Has to run before the layer exists: as soon as `paint` has an entry, ChooseUvStart()
        // returns early and leaves the value as it is.
        ChooseUvStart();
        const Base::Vector2 size = environment->DrawingResolution(kind);
        layer = std::make_shared<PaintLayer>(Base::Truncate(size.x), Base::Truncate(size.y));
        ShowPaint();
    }
    return *layer;
}

bool Piece::IsPainted(PaintKind kind) const {
    const auto& layer = paint[std::size_t(kind)];
    return layer && layer->IsUsed();
}

void Piece::RemovePaint(PaintKind kind) {
    paint[std::size_t(kind)] = nullptr;
    ShowPaint();
}

void Piece::FinishPaint(std::optional<PaintKind> except) {
    // An empty `except` differs from every kind, so then all layers forget.
    for (std::size_t i = 0; i < PaintKinds; ++i)
        if (paint[i] && PaintKind(i) != except) paint[i]->Forget();
}

// --- ornaments

void Piece::Add(const PropsDecorationAsset& asset, const PropsInfo& placement) {
    // The record and the object are appended together, so RemoveLast() finds the matching ones at
    // the end of both lists.
    ornaments.Props.push_back(placement);
    placed.props.emplace_back(&AddProps(*pot, asset, placement));
}

void Piece::Add(const HandleDecorationAsset& asset, const HandleInfo& placement) {
    ornaments.Handles.push_back(placement);
    placed.handles.emplace_back(&AddHandle(*pot, asset, placement, Surface().HandleSurface()));
}

bool Piece::Has(OrnamentKind kind) const {
    switch (kind) {
    case OrnamentKind::Ring: return !ornaments.Props.empty();
    case OrnamentKind::Handle: return !ornaments.Handles.empty();
    case OrnamentKind::Lamp: return ornaments.plafondID.has_value();
    }
    return false;
}

void Piece::RemoveLast(OrnamentKind kind) {
    const auto removeLast = [](auto& records, auto& objects) {
        if (!records.empty()) records.pop_back();
        // While the piece is bare, there can be records without objects.
        if (objects.empty()) return;
        DestroyOrnament(objects.back());
        objects.pop_back();
    };
    switch (kind) {
    case OrnamentKind::Ring: return removeLast(ornaments.Props, placed.props);
    case OrnamentKind::Handle: return removeLast(ornaments.Handles, placed.handles);
    case OrnamentKind::Lamp:
        DestroyOrnament(placed.lamp);
        ornaments.plafondID.reset();
        return pot->SetGlow(Base::Color::Clear);
    }
}

bool Piece::SetFlowers(int index) {
    const auto& flowers = environment->Ornaments.FinalDecors;
    // A negative index becomes a huge number in the cast and fails the same comparison. With no
    // flowers yet, `decorID` is empty and equals no index.
    if (ornaments.decorID == index || std::size_t(index) >= flowers.size()) return false;
    DestroyOrnament(placed.decor);
    ornaments.decorID = index;
    placed.decor = &AddDecor(*pot, flowers[std::size_t(index)], environment->Ornaments.bigDecorPotHeightLimit);
    PlayFlowerJump();
    return true;
}

void Piece::PlayFlowerJump() {
    if (placed.decor) PlayDecorJump(*placed.decor, environment->Ornaments.FinalDecors[std::size_t(*ornaments.decorID)]);
}

void Piece::ShowFlowers(bool value) const {
    if (placed.decor) placed.decor->SetActive(value);
}

bool Piece::SetLamp(int index) {
    if (ornaments.plafondID == index || std::size_t(index) >= environment->Ornaments.FinalLamps.size()) return false;
    pot->SetGlow(Base::Color::Clear); // a lid doesn't glow
    ornaments.plafondID = index;
    MountLamp();
    return true;
}

const PotterLampAsset* Piece::Lamp() const {
    // An ID beyond the current list, for example a restored one, counts as no lamp.
    const auto& lamps = environment->Ornaments.FinalLamps;
    return ornaments.plafondID && std::size_t(*ornaments.plafondID) < lamps.size()
               ? &lamps[std::size_t(*ornaments.plafondID)]
               : nullptr;
}

void Piece::MountLamp() {
    DestroyOrnament(placed.lamp);
    if (const PotterLampAsset* asset = Lamp()) placed.lamp = &AddLamp(*pot, *asset, glaze);
}

} // namespace QuonMinigames::Potter
