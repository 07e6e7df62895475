#pragma once

#include "engine/time/OwnRoutine.h"
#include "minigames/painting/PaintingController.h"

namespace QuonMinigames::Pendulum {

using PaintingMinigames::Canvas;
using PaintingMinigames::PaintingState;

/// Picture for the canvases: the holes of a stencil, or a silhouette to be printed.
struct StencilAsset {
    std::string id;
    std::shared_ptr<Engine::Sprite> icon, texture;
    /// Colour of the stencil, or of the print.
    Base::Color color;
    /// Template of the stencil, with a Canvas; empty = a sheet as large as the canvas below.
    std::string sheet;
    /// Effect with which a print appears; empty = the usual one.
    std::string appearanceVfx;
    /// Animations in which the stencil arrives and leaves. The next step waits for them. Null = the stencil is simply
    /// moved.
    std::shared_ptr<const Engine::Clip> maskOnAnimationClip, maskOffAnimationClip;
    void Describe(Base::Fields& f) {
        FIELDS(f, id, icon, texture, color, sheet, appearanceVfx, maskOnAnimationClip, maskOffAnimationClip);
    }
};

class StencilAttachStateConfig final : public PaintingMinigames::GameStateConfig {
public:
    std::string AnalyticsId = "stencil_attach";
    std::vector<StencilAsset> masks;
    /// Whether each canvas gets a stencil of its own, in the order of `masks`.
    bool uniqueStencilsForCanvas = false;
    /// Index of the stencil; -1 = the player chooses.
    int PresetIndex = -1;

    PaintingState& AddTo(Engine::SceneObject& object) const override;
    void Describe(Base::Fields& f) override;
};

/// Step in which a stencil is laid on the canvases. Afterwards paint only gets through its holes.
class StencilAttachState final : public PaintingState {
public:
    std::string StateName() const override { return Config<StencilAttachStateConfig>().AnalyticsId; }

protected:
    void OnEntered() override;
    void OnWorking() override;
    void OnPanelEvent(const MainPanelEvent& event) override;

private:
    void TakeBack() override;
    /// Removes the current stencil, then lays the chosen one. If the player chooses again meanwhile, the last choice
    /// counts.
    void SelectMask(int index);
    /// Returns the duration in seconds.
    float LayStencils();
    /// Returns null if the canvas gets no stencil.
    const StencilAsset* MaskFor(std::size_t canvas) const;
    void FinishState();

    int selected = 0;
    Engine::OwnRoutine changing;
};

class StencilDetachStateConfig final : public PaintingMinigames::GameStateConfig {
public:
    std::string AnalyticsId = "stencil_detach";
    PaintingState& AddTo(Engine::SceneObject& object) const override;
    void Describe(Base::Fields& f) override {
        GameStateConfig::Describe(f);
        FIELDS(f, AnalyticsId);
    }
};

/// Step in which the stencils are removed, so that the painting below them appears.
class StencilDetachState final : public PaintingState {
public:
    std::string StateName() const override { return Config<StencilDetachStateConfig>().AnalyticsId; }

protected:
    void OnEntered() override;
    void OnPanelEvent(const MainPanelEvent& event) override;

private:
    void TakeBack() override;
    void FinishState();
};

class SilhouetteGameStateConfig final : public PaintingMinigames::GameStateConfig {
public:
    std::string AnalyticsId = "silhouette";
    std::vector<StencilAsset> silhouettesAssets;
    PaintingState& AddTo(Engine::SceneObject& object) const override;
    void Describe(Base::Fields& f) override;
};

/// Step in which the player prints a silhouette on the painting.
class SilhouetteState final : public PaintingState {
public:
    std::string StateName() const override { return Config<SilhouetteGameStateConfig>().AnalyticsId; }

protected:
    void OnEntered() override;
    void OnWorking() override;
    void OnPanelEvent(const MainPanelEvent& event) override;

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
