#include "minigames/pottery/Piece.h"

#include "base/Random.h"
#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "minigames/pottery/MinigameRestorableData.h"

#include <algorithm>

namespace QuonMinigames::Potter {

void Piece::BeginAnew() {
    const int last = lastBlank;
    *this = Piece(*pot, *environment, *settings);
    lastBlank = last;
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
    glaze = begun.MaterialID;
    uvStart = begun.uvStart;
    worn = begun.Worn;
    if (isHard) dressed = begun.Shape;
    for (std::size_t i = 0; i < PaintKinds; ++i)
        if (begun.Painted[i].paint) paint[i] = std::make_shared<PaintLayer>(begun.Painted[i]);
}

std::shared_ptr<MinigameRestorableData> Piece::Record() const {
    auto data = std::make_shared<MinigameRestorableData>(aside.value_or(pot->Shape()));
    data->ClayID = clay;
    data->MaterialID = glaze;
    for (std::size_t i = 0; i < PaintKinds; ++i)
        if (paint[i]) data->Painted[i] = paint[i]->Pictures();
    data->uvStart = uvStart;
    data->Worn = worn;
    if (worn.decorID && placed.decor) data->Worn.decorData = PoseOf(*placed.decor);
    data->MainRotation = pot->Object().Euler().y;
    return data;
}

// --- shape

Contour Piece::NextBlank() {
    const SculptingGameplaySettings& sculpting = environment->Sculpting;
    const TurningObjectParameters plain(*settings, sculpting.PotDefaultHeight);
    const int rows = plain.Rows(), count = static_cast<int>(sculpting.DefaultContours.size());
    if (sculpting.MustRecalculateRadiuses) {
        std::vector<float> middle(std::size_t(rows) + 1);
        for (std::size_t row = 1; row < middle.size(); ++row) {
            const float share = float(row) / float(rows);
            middle[row] = (sculpting.PotMinRadiusCurve.At(share) + sculpting.PotMaxRadiusCurve.At(share)) / 2;
        }
        return {std::move(middle), (sculpting.PotMinHeight + sculpting.PotMaxHeight) / 2};
    }
    if (count == 0) return {plain.Contour(), plain.Height()};
    const int last = lastBlank;
    do lastBlank = Engine::App().random.Whole(0, count);
    while (lastBlank == last && count > 1);
    return {sculpting.DefaultContours[std::size_t(lastBlank)].Rows(rows), plain.Height()};
}

void Piece::LayAside(TurningObjectParameters instead) {
    aside = pot->Shape();
    pot->Init(*settings, environment->TypeOfMesh(), std::move(instead));
    ShowClay();
}

void Piece::PutBack() {
    pot->Init(*settings, environment->TypeOfMesh(), *std::exchange(aside, std::nullopt));
    ShowClay();
}

void Piece::SetBare(bool value) {
    if (std::exchange(isBare, value) != value) value ? Undress() : Dress();
}

void Piece::Undress() {
    for (auto* objects : {&placed.props, &placed.handles})
        for (auto& object : *objects) TakeAway(object);
    TakeAway(placed.decor);
    TakeAway(placed.lamp);
    placed = {};
    worn.decorData.clear(); // the flowers will be arranged anew
    dressed = pot->Shape();
    pot->SetPaint({}, uvStart);
    pot->SetGlow(Base::Color::Clear);
}

void Piece::Dress() {
    const bool isClay = environment->TypeOfMinigame() == MinigameType::Potter;
    if (isClay || glaze >= 0) ShowSurface(); // without a glaze, wood and glass keep their look
    if (!dressed || !pot->Shape().IsAlike(*dressed))
        FitToShape(*pot, environment->Ornaments,
                   environment->SegmentCount(environment->RingSegments(), pot->Shape().Height()), worn);
    placed = Potter::Dress(*pot, environment->Ornaments, worn, glaze, Surface().HandleSurface());
    if (placed.lamp) ShineOn(*pot, *placed.lamp, *Lamp(), Lamp()->decorationStateLightRange);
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
    for (auto& handle : placed.handles)
        if (handle) CoverHandle(*handle, Surface().HandleSurface());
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
    Paintings pictures;
    for (std::size_t i = 0; i < PaintKinds; ++i)
        if (paint[i]) pictures[i] = paint[i]->Pictures();
    pot->SetPaint(pictures, uvStart, environment->AreBandsOnTop());
}

PaintLayer& Piece::Paint(PaintKind kind) {
    auto& layer = paint[std::size_t(kind)];
    if (!layer) {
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

void Piece::TakePaintOff(PaintKind kind) {
    paint[std::size_t(kind)] = nullptr;
    ShowPaint();
}

void Piece::FinishPaint(std::optional<PaintKind> butThis) {
    for (std::size_t i = 0; i < PaintKinds; ++i)
        if (paint[i] && PaintKind(i) != butThis) paint[i]->Forget();
}

// --- ornaments

void Piece::Add(const PropsDecorationAsset& asset, const PropsInfo& place) {
    worn.Props.push_back(place);
    placed.props.emplace_back(&AddProps(*pot, asset, place));
}

void Piece::Add(const HandleDecorationAsset& asset, const HandleInfo& place) {
    worn.Handles.push_back(place);
    placed.handles.emplace_back(&AddHandle(*pot, asset, place, Surface().HandleSurface()));
}

bool Piece::Wears(OrnamentKind kind) const {
    switch (kind) {
    case OrnamentKind::Ring: return !worn.Props.empty();
    case OrnamentKind::Handle: return !worn.Handles.empty();
    case OrnamentKind::Lamp: return worn.plafondID.has_value();
    }
    return false;
}

void Piece::TakeLastOff(OrnamentKind kind) {
    const auto take = [](auto& records, auto& objects) {
        if (!records.empty()) records.pop_back();
        if (objects.empty()) return;
        TakeAway(objects.back());
        objects.pop_back();
    };
    switch (kind) {
    case OrnamentKind::Ring: return take(worn.Props, placed.props);
    case OrnamentKind::Handle: return take(worn.Handles, placed.handles);
    case OrnamentKind::Lamp:
        TakeAway(placed.lamp);
        worn.plafondID.reset();
        return pot->SetGlow(Base::Color::Clear);
    }
}

bool Piece::SetFlowers(std::optional<int> index) {
    const auto& flowers = environment->Ornaments.FinalDecors;
    if (worn.decorID == index || (index && std::size_t(*index) >= flowers.size())) return false;
    TakeAway(placed.decor);
    worn.decorID = index;
    if (!index) return true;
    placed.decor = &AddDecor(*pot, flowers[std::size_t(*index)], environment->Ornaments.bigDecorPotHeightLimit);
    LetFlowersLeap();
    return true;
}

void Piece::LetFlowersLeap() {
    if (placed.decor) LetDecorJump(*placed.decor, environment->Ornaments.FinalDecors[std::size_t(*worn.decorID)]);
}

void Piece::ShowFlowers(bool value) const {
    if (placed.decor) placed.decor->SetActive(value);
}

bool Piece::SetLamp(int index) {
    if (worn.plafondID == index || std::size_t(index) >= environment->Ornaments.FinalLamps.size()) return false;
    worn.plafondID = index;
    MountLamp();
    return true;
}

const PotterLampAsset* Piece::Lamp() const {
    const auto& lamps = environment->Ornaments.FinalLamps;
    return worn.plafondID && std::size_t(*worn.plafondID) < lamps.size() ? &lamps[std::size_t(*worn.plafondID)]
                                                                         : nullptr;
}

void Piece::MountLamp() {
    TakeAway(placed.lamp);
    if (const PotterLampAsset* asset = Lamp()) placed.lamp = &AddLamp(*pot, *asset, glaze);
}

} // namespace QuonMinigames::Potter
