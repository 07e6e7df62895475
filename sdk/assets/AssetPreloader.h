#pragma once

#include "engine/content/AssetLoad.h"

/// For scenes of developers, which load templates at other times than the game does: that has `FeatureAssets` for what
/// an event needs, and names parts of templates with "template".
namespace Modules::General {

using TemplateLink = Engine::AssetLink<Engine::SceneObject>;

/// Puts a copy of a template into its object as soon as that is loaded.
class SpawnReferencedAsset final : public Engine::Component {
public:
    TemplateLink assetReference;
    void Describe(Base::Fields& f) override { FIELDS(f, assetReference); }

protected:
    void Created() override;
    void Destroyed() override { assetReference.Release(); }
};

/// Says what its object will need.
class AssetReferencesContainer final : public Engine::Component {
public:
    std::vector<TemplateLink> assetReferences;
    void Describe(Base::Fields& f) override { FIELDS(f, assetReferences); }
};

/// Loads what an object will need before it is needed.
class AssetPreloader {
public:
    void Preload(const Engine::SceneObject& target);
    /// What cannot be loaded counts as done, too.
    Engine::Routine WaitForPreloadFinished() const;
    void Unload();

private:
    std::vector<Engine::Loading<Engine::SceneObject>> preloadHandles;
};

} // namespace Modules::General
