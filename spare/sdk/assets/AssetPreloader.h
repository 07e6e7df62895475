#pragma once

#include "engine/content/AssetLoad.h"

namespace Engine {
class SoundClip;
class Sprite;
} // namespace Engine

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

/// An asset of any kind.
struct AssetReference {
    Base::TypeKey kind;
    std::string address;

    template <class T>
    static AssetReference Of(const Engine::AssetLink<T>& link) {
        return {Engine::AssetKinds::Of<T>(), link.Address()};
    }
    friend bool operator==(const AssetReference&, const AssetReference&) = default;
};

/// A component that says what its object will need.
class IAssetReferences {
public:
    virtual ~IAssetReferences() = default;
    virtual std::vector<AssetReference> AssetReferences() const = 0;
};

/// The same for objects whose components don't say it.
class AssetReferencesContainer final : public Engine::Component, public IAssetReferences {
public:
    std::vector<TemplateLink> assetReferences;
    std::vector<Engine::AssetLink<Engine::Config>> configs;
    std::vector<Engine::AssetLink<Engine::Sprite>> sprites;
    std::vector<Engine::AssetLink<Engine::SoundClip>> sounds;

    std::vector<AssetReference> AssetReferences() const override;
    void Describe(Base::Fields& f) override { FIELDS(f, assetReferences, configs, sprites, sounds); }
};

/// Loads what an object will need before it is needed.
class AssetPreloader {
public:
    void Preload(const Engine::SceneObject& target);
    /// What cannot be loaded counts as done, too.
    Engine::Routine WaitForPreloadFinished() const;
    void Unload();

private:
    std::vector<Engine::AssetLoad> preloadHandles;
};

} // namespace Modules::General
