#pragma once

#include "minigames/pottery/MinigameEnvironment.h"
#include "minigames/pottery/PaintLayer.h"
#include "minigames/pottery/Pot.h"

#include <array>

namespace QuonMinigames::Potter {

/// Ornaments that have a step of their own.
enum class OrnamentKind : std::uint8_t { Ring, Handle, Lamp };

/// Piece that the player makes, from the raw blank to the finished work: clay, glaze, paint and ornaments. The Pot on
/// the wheel shows all changes. While the player shapes the piece, it is bare; its paint and ornaments return
/// afterwards, fitted to the new shape.
class Piece {
public:
    /// All arguments must outlive the piece.
    Piece(Pot& pot, const MinigameEnvironment& environment, const MinigameGameplaySettings& settings)
        : pot(&pot), environment(&environment), settings(&settings) {}

    /// Replaces the piece by a raw blank without glaze, paint and ornaments.
    void BeginAnew();
    /// Continues a piece from an earlier run. `isHard`: the piece is not being shaped any more.
    void GoOnWith(const MinigameRestorableData& begun, bool isHard);
    /// Returns everything that is needed to restore the piece later.
    std::shared_ptr<MinigameRestorableData> Record() const;

    /// Returns the shape for a new blank. If there are several `DefaultContours`, it is never the same twice in a row.
    Contour NextBlank();
    /// Marks the piece as begun. Returns true the first time.
    bool MarkAsBegun() { return std::exchange(isFresh, false); }
    /// Shows another shape on the wheel until HideSample(), as a sample of the clay.
    void ShowSample(TurningObjectParameters sample);
    void HideSample();
    /// Hides the paint and the ornaments, or shows them again, fitted to the current shape.
    void SetBare(bool value);

    /// Index in `RawSelection`; -1 = none was chosen.
    int Clay() const { return clay; }
    /// Sets the clay, and shows the piece raw.
    void SetClay(int index);
    void ShowClay() { SetClay(clay); }
    /// Index in `PaintingMaterials`; -1 = none was chosen.
    int Glaze() const { return glaze; }
    /// Lets a glaze run down over the piece. Returns false if the piece has this one already.
    bool SetGlaze(int index);
    /// Returns the look of the fired piece, with its glaze if it has one.
    const FinalPotMaterialAsset& Surface() const { return environment->Glaze(glaze, clay); }
    /// Shows the piece fired, without an animation.
    void ShowSurface() { ShowSurface(true); }

    /// Returns a layer of paint; creates it if it doesn't exist yet.
    PaintLayer& Paint(PaintKind kind);
    /// Called when a step begins to paint. PaintLayer::Restore() returns to the paint of this moment.
    void BeginPainting(PaintKind kind) { Paint(kind).Keep(); }
    bool IsPainted(PaintKind kind) const;
    void RemovePaint(PaintKind kind);
    /// Frees the memory for PaintLayer::Restore() in all layers except `except`.
    void FinishPaint(std::optional<PaintKind> except);
    /// Must be called when a layer has got another texture.
    void ShowPaint();
    /// Texture coordinate v at the foot of the piece. Depends on its height and its glaze.
    float UvStart() const { return uvStart; }

    const Ornaments& ChosenOrnaments() const { return ornaments; }
    /// Scene objects of the ornaments.
    const PlacedOrnaments& Placed() const { return placed; }
    void Add(const PropsDecorationAsset& asset, const PropsInfo& placement);
    void Add(const HandleDecorationAsset& asset, const HandleInfo& placement);
    bool Has(OrnamentKind kind) const;
    void RemoveLast(OrnamentKind kind);
    /// Replaces the flowers; the new ones leap out of the vase. Returns whether anything has changed.
    bool SetFlowers(int index);
    void PlayFlowerJump();
    /// Shows or hides the flowers, which would be in the way during some steps.
    void ShowFlowers(bool value) const;
    /// Replaces the lampshade or lid. Returns whether anything has changed.
    bool SetLamp(int index);
    /// Returns null if the piece has neither a lampshade nor a lid.
    const PotterLampAsset* Lamp() const;

private:
    void ShowSurface(bool immediately);
    void ChooseUvStart();
    void MountLamp();
    void HidePaintAndOrnaments();
    void ShowPaintAndOrnaments();

    Engine::Ref<Pot> pot;
    const MinigameEnvironment* environment;
    const MinigameGameplaySettings* settings;
    int lastBlank = -1;

    bool isFresh = true, isBare = true;
    std::optional<TurningObjectParameters> hiddenShape; // real shape while a sample is shown
    std::optional<TurningObjectParameters> fittedShape; // shape to which the ornaments are fitted
    int clay = -1, glaze = -1;
    std::array<std::shared_ptr<PaintLayer>, PaintKinds> paint; // null before a step begins to paint
    float uvStart = 0;
    Ornaments ornaments;
    PlacedOrnaments placed;
};

} // namespace QuonMinigames::Potter
