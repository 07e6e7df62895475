#pragma once

#include "engine/content/AssetLoad.h"

namespace Engine {
class SoundClip;
class Sprite;
} // namespace Engine

// Components that load templates on demand, for test scenes of developers. The game has `FeatureAssets` for the assets
// of events, and the key "template" for templates inside of others.
namespace Modules::General {

using TemplateLink = Engine::AssetLink<Engine::SceneObject>;

/// Loads a template when it is created, and adds a copy of it below its own object.
class SpawnReferencedAsset final : public Engine::Component {
public:
    TemplateLink assetReference;
    void Describe(Base::Fields& f) override { FIELDS(f, assetReference); }

protected:
    void Created() override;
    void Destroyed() override { assetReference.Release(); }
};

/// Address of an asset, and its type.
struct AssetReference {
    Base::TypeKey kind;
    std::string address;

    template <class T>
    static AssetReference Of(const Engine::AssetLink<T>& link) {
        return {Engine::AssetKinds::Of<T>(), link.Address()};
    }
    friend bool operator==(const AssetReference&, const AssetReference&) = default;
};

/// Interface of components that know which assets their object needs.
class IAssetReferences {
public:
    virtual ~IAssetReferences() = default;
    virtual std::vector<AssetReference> AssetReferences() const = 0;
};

/// Lists assets for objects whose own components don't implement IAssetReferences.
class AssetReferencesContainer final : public Engine::Component, public IAssetReferences {
public:
    std::vector<TemplateLink> assetReferences;
    std::vector<Engine::AssetLink<Engine::Config>> configs;
    std::vector<Engine::AssetLink<Engine::Sprite>> sprites;
    std::vector<Engine::AssetLink<Engine::SoundClip>> sounds;

    std::vector<AssetReference> AssetReferences() const override;
    void Describe(Base::Fields& f) override { FIELDS(f, assetReferences, configs, sprites, sounds); }
};

/// Loads all assets that the components of an object list, before they are needed.
class AssetPreloader {
public:
    void Preload(const Engine::SceneObject& target);
    /// Assets that fail to load count as finished.
    Engine::Routine WaitForPreloadFinished() const;
    void Unload();

private:
    std::vector<Engine::AssetLoad> preloadHandles;
};

} // namespace Modules::General
