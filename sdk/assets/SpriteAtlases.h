#pragma once

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Atlas.h"

#include <map>
#include <vector>

// Loading of sprite atlases that are needed before they are available. Configs of the start and of features can list
// such atlases. The game's own content lists none: it loads each atlas together with the first of its pictures.
namespace Modules::General {

using SpriteAtlasRef = Engine::AssetLink<Engine::Atlas>;
using AtlasCallback = std::function<void(std::shared_ptr<Engine::Atlas>)>;

/// Answers requests for atlases by their names, as soon as the atlas has been added.
class SpriteAtlasManager {
public:
    bool LogEnabled = true;

    void Initialize();
    /// Forgets all atlases and requests. Waiting callbacks are not called.
    void Deinitialize();
    /// If there is an atlas of this name already, that one is kept.
    void AddAtlas(const std::shared_ptr<Engine::Atlas>& atlas);
    /// Forgets the atlas, and all requests that wait for its name.
    void RemoveAtlas(const std::shared_ptr<Engine::Atlas>& atlas);

    /// Must be raised by code that needs an atlas, with its name and a callback that receives it.
    static Base::Signal<const std::string&, const AtlasCallback&>& AtlasRequested();

private:
    void SpriteAtlasManager_atlasRequested(const std::string& atlasName, const AtlasCallback& callback);
    void Log(const std::string& message) const;

    std::map<std::string, std::vector<AtlasCallback>> callbacks;
    std::map<std::string, std::shared_ptr<Engine::Atlas>> atlases;
    Base::Connection requests;
};

namespace SpriteAtlasLoading {

/// Loads each atlas once, and keeps it until Unload().
class SpriteAtlasLoader {
public:
    /// `callback` gets null if loading fails.
    void Load(const SpriteAtlasRef& spriteAtlasRef, AtlasCallback callback);
    void Unload(const SpriteAtlasRef& spriteAtlasRef, const AtlasCallback& onRemoveCallback);

private:
    std::map<SpriteAtlasRef, Engine::Loading<Engine::Atlas>> asyncOperationHandles;
    Base::Connections arrivals;
};

/// Loads several atlases, and adds them to a SpriteAtlasManager.
class SpriteAtlasLoaderProcess {
public:
    SpriteAtlasLoaderProcess(SpriteAtlasLoader& loader, SpriteAtlasManager& manager)
        : loader(loader), manager(manager) {}

    /// Calls `callback` once, when all atlases have been loaded or have failed.
    void Load(const std::vector<SpriteAtlasRef>& spriteAtlasRefs, std::function<void()> callback);
    void Unload(const std::vector<SpriteAtlasRef>& spriteAtlasRefs);

private:
    SpriteAtlasLoader& loader;
    SpriteAtlasManager& manager;
};

} // namespace SpriteAtlasLoading

namespace PreloadSpriteAtlas {

/// List of atlases to load at the start. All files in `configs/PreloadSpriteAtlasConfig/` are used.
class PreloadSpriteAtlasConfig final : public Engine::Config {
public:
    std::vector<SpriteAtlasRef> SpriteAtlases;
    void Describe(Base::Fields& f) override { f("spriteAtlases", SpriteAtlases); }
};

/// Loads the atlases of all PreloadSpriteAtlasConfigs at the start of the game.
class SpriteAtlasPreloader {
public:
    SpriteAtlasPreloader(SpriteAtlasLoading::SpriteAtlasLoader& loader, SpriteAtlasManager& manager)
        : process(loader, manager) {}

    /// Only the first call has an effect; later callbacks are not called.
    void Initialize(std::function<void()> callback);

private:
    SpriteAtlasLoading::SpriteAtlasLoaderProcess process;
    bool isInitialized = false;
};

} // namespace PreloadSpriteAtlas

} // namespace Modules::General
