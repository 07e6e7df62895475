#pragma once

#include "minigames/pottery/MinigameEnvironment.h"
#include "minigames/pottery/PaintLayer.h"
#include "minigames/pottery/Pot.h"

#include <array>

namespace QuonMinigames::Potter {

/// What is put on a piece one by one.
enum class OrnamentKind : std::uint8_t { Ring, Handle, Lamp };

/// What the player makes, from the lump of clay to what stands in his room: its clay, its glaze, what is painted on it
/// and what it wears. Whatever of that changes, the rest follows, and the pot on the wheel shows it. While it is shaped
/// it is bare; what it had before comes back when it is hard, as it suits the new shape.
class Piece {
public:
    /// All of these outlive it.
    Piece(Pot& pot, const MinigameEnvironment& environment, const MinigameGameplaySettings& settings)
        : pot(&pot), environment(&environment), settings(&settings) {}

    /// Nothing is left of the last one.
    void BeginAnew();
    /// It was begun in another run.
    void GoOnWith(const MinigameRestorableData& begun, bool isHard);
    /// As it is now.
    std::shared_ptr<MinigameRestorableData> Record() const;

    /// A shape to begin with: one of the usual ones, and not the last one again.
    Contour NextBlank();
    /// Somebody begins to shape it. Answers whether nobody had before.
    bool Touch() { return std::exchange(isFresh, false); }
    /// Another shape stands on the wheel for a while, to show the clay.
    void LayAside(TurningObjectParameters instead);
    void PutBack();
    void SetBare(bool value);

    /// Of those that can be chosen; -1: there is no choice.
    int Clay() const { return clay; }
    /// It is raw, and made of that one.
    void SetClay(int index);
    void ShowClay() { SetClay(clay); }
    /// -1: none was chosen.
    int Glaze() const { return glaze; }
    /// It comes down over the last one. Answers whether it is another one.
    bool SetGlaze(int index);
    /// What it is made of, with its glaze.
    const FinalPotMaterialAsset& Surface() const { return environment->Glaze(glaze, clay); }
    /// It is hard now, and looks like it.
    void ShowSurface() { ShowSurface(true); }

    /// A layer begins with its first brush.
    PaintLayer& Paint(PaintKind kind);
    /// What was painted before can be brought back from now on.
    void BeginPainting(PaintKind kind) { Paint(kind).Keep(); }
    bool IsPainted(PaintKind kind) const;
    void TakePaintOff(PaintKind kind);
    /// Only this one is worked on now, if any.
    void FinishPaint(std::optional<PaintKind> butThis);
    /// After a layer has got another picture.
    void ShowPaint();
    /// Where the space begins in which it is painted, by its height and its glaze.
    float UvStart() const { return uvStart; }

    const Ornaments& Worn() const { return worn; }
    /// The same on the screen.
    const PlacedOrnaments& Placed() const { return placed; }
    void Add(const PropsDecorationAsset& asset, const PropsInfo& place);
    void Add(const HandleDecorationAsset& asset, const HandleInfo& place);
    bool Wears(OrnamentKind kind) const;
    void TakeLastOff(OrnamentKind kind);
    /// In place of any others, and they leap; none: they are taken out. Answers whether something has changed.
    bool SetFlowers(std::optional<int> index);
    void LetFlowersLeap();
    /// They wait elsewhere while the piece is worked on.
    void ShowFlowers(bool value) const;
    /// In place of any other. Answers whether something has changed.
    bool SetLamp(int index);
    /// None: it has neither a lampshade nor a lid.
    const PotterLampAsset* Lamp() const;

private:
    void ShowSurface(bool immediately);
    void ChooseUvStart();
    void MountLamp();
    void Undress();
    void Dress();

    Engine::Ref<Pot> pot;
    const MinigameEnvironment* environment;
    const MinigameGameplaySettings* settings;
    int lastBlank = -1;

    bool isFresh = true, isBare = true;
    std::optional<TurningObjectParameters> aside;   // its shape, while another one is on the wheel
    std::optional<TurningObjectParameters> dressed; // the shape that what it wears was made for
    int clay = -1, glaze = -1;
    std::array<std::shared_ptr<PaintLayer>, PaintKinds> paint; // none where nothing was painted yet
    float uvStart = 0;
    Ornaments worn;
    PlacedOrnaments placed;
};

} // namespace QuonMinigames::Potter
