#pragma once

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Atlas.h"

#include <map>
#include <vector>

/// For pictures whose atlas comes later than they do. The content loads each atlas with the first of its pictures, so
/// the game has none of these.
namespace Modules::General {

using SpriteAtlasRef = Engine::AssetLink<Engine::Atlas>;
using AtlasCallback = std::function<void(std::shared_ptr<Engine::Atlas>)>;

/// Answers who asks for an atlas by its name, as soon as it is there.
class SpriteAtlasManager {
public:
    bool LogEnabled = true;

    void Initialize();
    /// Forgets everything; nobody who waits is answered.
    void Deinitialize();
    /// The first of a name stays.
    void AddAtlas(const std::shared_ptr<Engine::Atlas>& atlas);
    /// And those who wait for it.
    void RemoveAtlas(const std::shared_ptr<Engine::Atlas>& atlas);

    /// What the engine raises when it needs one.
    static Base::Signal<const std::string&, const AtlasCallback&>& AtlasRequested();

private:
    void SpriteAtlasManager_atlasRequested(const std::string& atlasName, const AtlasCallback& callback);
    void Log(const std::string& message) const;

    std::map<std::string, std::vector<AtlasCallback>> callbacks;
    std::map<std::string, std::shared_ptr<Engine::Atlas>> atlases;
    Base::Connection requests;
};

namespace SpriteAtlasLoading {

/// Loads each atlas once, and keeps it.
class SpriteAtlasLoader {
public:
    /// With none after a failure.
    void Load(const SpriteAtlasRef& spriteAtlasRef, AtlasCallback callback);
    void Unload(const SpriteAtlasRef& spriteAtlasRef, const AtlasCallback& onRemoveCallback);

private:
    std::map<SpriteAtlasRef, Engine::Loading<Engine::Atlas>> asyncOperationHandles;
    Base::Connections arrivals;
};

/// Loads several and hands them to the manager.
class SpriteAtlasLoaderProcess {
public:
    SpriteAtlasLoaderProcess(SpriteAtlasLoader& loader, SpriteAtlasManager& manager)
        : loader(loader), manager(manager) {}

    /// Called back once, when all have come or failed.
    void Load(const std::vector<SpriteAtlasRef>& spriteAtlasRefs, std::function<void()> callback);
    void Unload(const std::vector<SpriteAtlasRef>& spriteAtlasRefs);

private:
    SpriteAtlasLoader& loader;
    SpriteAtlasManager& manager;
};

} // namespace SpriteAtlasLoading

namespace PreloadSpriteAtlas {

/// Any number of them in `configs/PreloadSpriteAtlasConfig/`.
class PreloadSpriteAtlasConfig final : public Engine::Config {
public:
    std::vector<SpriteAtlasRef> SpriteAtlases;
    void Describe(Base::Fields& f) override { f("spriteAtlases", SpriteAtlases); }
};

/// Loads what the configs list, while the game starts.
class SpriteAtlasPreloader {
public:
    SpriteAtlasPreloader(SpriteAtlasLoading::SpriteAtlasLoader& loader, SpriteAtlasManager& manager)
        : process(loader, manager) {}

    /// The first time only.
    void Initialize(std::function<void()> callback);

private:
    SpriteAtlasLoading::SpriteAtlasLoaderProcess process;
    bool isInitialized = false;
};

} // namespace PreloadSpriteAtlas

} // namespace Modules::General
