#pragma once

#include "engine/time/OwnRoutine.h"
#include "minigames/painting/PaintingController.h"

namespace QuonMinigames::Pendulum {

using PaintingMinigames::Canvas;
using PaintingMinigames::PaintingState;

/// A picture to lay over the canvases: of a stencil its holes, or what is printed.
struct StencilAsset {
    std::string id;
    std::shared_ptr<Engine::Sprite> icon, texture;
    /// Of the sheet, or of the print.
    Base::Color color;
    /// The template of the sheet, a canvas with whatever belongs to it; none: it is as large as what it lies on.
    std::string sheet;
    /// With which effect a print appears; empty: the usual one.
    std::string appearanceVfx;
    /// How the sheet comes down and how it comes off; what follows waits for it. None: it falls, and flies away.
    std::shared_ptr<const Engine::Clip> maskOnAnimationClip, maskOffAnimationClip;
    void Describe(Base::Fields& f) {
        FIELDS(f, id, icon, texture, color, sheet, appearanceVfx, maskOnAnimationClip, maskOffAnimationClip);
    }
};

class StencilAttachStateConfig final : public PaintingMinigames::GameStateConfig {
public:
    std::string AnalyticsId = "stencil_attach";
    std::vector<StencilAsset> masks;
    /// Each canvas has its own one, in their order.
    bool uniqueStencilsForCanvas = false;
    /// Nobody is asked; -1: the player chooses.
    int PresetIndex = -1;

    PaintingState& AddTo(Engine::SceneObject& place) const override;
    void Describe(Base::Fields& f) override;
};

/// The player lays a stencil over the canvases: from now on paint gets only through its holes.
class StencilAttachState final : public PaintingState {
public:
    std::string StateName() const override { return Config<StencilAttachStateConfig>().AnalyticsId; }

protected:
    void OnEntered() override;
    void OnWorking() override;
    void OnPlayed(const MainPanelEvent& event) override;

private:
    void TakeBack() override;
    /// The one that lies there goes first. What is chosen meanwhile comes in its place.
    void SelectMask(int index);
    /// Answers how many seconds it takes.
    float LayStencils();
    /// None: it stays free.
    const StencilAsset* MaskFor(std::size_t canvas) const;
    void FinishState();

    int selected = 0;
    Engine::OwnRoutine changing;
};

class StencilDetachStateConfig final : public PaintingMinigames::GameStateConfig {
public:
    std::string AnalyticsId = "stencil_detach";
    PaintingState& AddTo(Engine::SceneObject& place) const override;
    void Describe(Base::Fields& f) override { GameStateConfig::Describe(f), FIELDS(f, AnalyticsId); }
};

/// The stencils come off, and show what was painted through them.
class StencilDetachState final : public PaintingState {
public:
    std::string StateName() const override { return Config<StencilDetachStateConfig>().AnalyticsId; }

protected:
    void OnEntered() override;
    void OnPlayed(const MainPanelEvent& event) override;

private:
    void TakeBack() override;
    void FinishState();
};

class SilhouetteGameStateConfig final : public PaintingMinigames::GameStateConfig {
public:
    std::string AnalyticsId = "silhouette";
    std::vector<StencilAsset> silhouettesAssets;
    PaintingState& AddTo(Engine::SceneObject& place) const override;
    void Describe(Base::Fields& f) override;
};

/// The player prints a silhouette over what he has painted.
class SilhouetteState final : public PaintingState {
public:
    std::string StateName() const override { return Config<SilhouetteGameStateConfig>().AnalyticsId; }

protected:
    void OnEntered() override;
    void OnWorking() override;
    void OnPlayed(const MainPanelEvent& event) override;

private:
    const std::vector<StencilAsset>& Silhouettes() const {
        return Config<SilhouetteGameStateConfig>().silhouettesAssets;
    }
    void TakeBack() override { Data().RestoreImages(); }
    void SelectSilhouette(int index);
    void FinishState();

    int currentSilhouette = -1;
};

} // namespace QuonMinigames::Pendulum
