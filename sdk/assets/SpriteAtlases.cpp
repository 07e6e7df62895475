/*
 * Brings together code that asks for an atlas by name and code that loads it. Requests travel
 * through a shared signal to the manager, which answers at once or keeps the callback until
 * AddAtlas(). The preloader collects references from configs; the process loads them through the
 * loader and hands each result to the manager. A manager must be initialized before requests are
 * raised, since its subscription is what receives them.
 */
#include "sdk/assets/SpriteAtlases.h"

#include "engine/app/Completion.h"
#include "engine/app/Log.h"

namespace Modules::General {

using Atlas = std::shared_ptr<Engine::Atlas>;

// --- requests

Base::Signal<const std::string&, const AtlasCallback&>& SpriteAtlasManager::AtlasRequested() {
    // The application holds the signal, so those who ask and the manager need not know each other.
    struct Requests {
        Base::Signal<const std::string&, const AtlasCallback&> raised;
    };
    return Engine::App().The<Requests>().raised;
}

void SpriteAtlasManager::Initialize() {
    Log("Initialize Atlas Manager");
    requests = AtlasRequested().Subscribe(
        [this](auto& name, auto& callback) { SpriteAtlasManager_atlasRequested(name, callback); });
}

void SpriteAtlasManager::Deinitialize() {
    Log("Deinitialize Atlas Manager");
    requests.Disconnect();
    callbacks.clear();
    atlases.clear();
}

void SpriteAtlasManager::SpriteAtlasManager_atlasRequested(const std::string& atlasName,
                                                           const AtlasCallback& callback) {
    Log("SpriteAtlasManager_atlasRequested: " + atlasName);
    // Several callbacks can wait for one name; they are called in the order of their requests.
    if (const auto found = atlases.find(atlasName); found != atlases.end())
        callback(Atlas(found->second));
    else
        callbacks[atlasName].push_back(callback);
}

void SpriteAtlasManager::AddAtlas(const Atlas& atlas) {
    // A failed load arrives here as null and is ignored, so requests for that atlas go on waiting.
    if (!atlas || atlases.contains(atlas->name)) return;
    Log("Add atlas: " + atlas->name);
    atlases[atlas->name] = atlas;
    // The atlas is stored and the list taken out before the calls, so a callback can ask for the
    // same name again: it is answered at once, and this loop is not disturbed.
    for (auto& callback : std::exchange(callbacks[atlas->name], {}))
        if (callback) callback(atlas);
}

void SpriteAtlasManager::RemoveAtlas(const Atlas& atlas) {
    if (!atlas) return;
    Log("Remove atlas: " + atlas->name);
    // Goes by the name alone, even if the stored atlas is another object.
    atlases.erase(atlas->name);
    callbacks.erase(atlas->name);
}

void SpriteAtlasManager::Log(const std::string& message) const {
    if (LogEnabled) Engine::Log::Message(message);
}

// --- loading

void SpriteAtlasLoading::SpriteAtlasLoader::Load(const SpriteAtlasRef& spriteAtlasRef, AtlasCallback callback) {
    auto& handle = asyncOperationHandles[spriteAtlasRef];
    // Must be read before the next line starts a load, or the first call would count as repeated.
    // It is true only while an earlier load is still running.
    const bool isRepeated = handle.IsValid() && !handle.IsDone();
    if (!handle.IsValid()) handle = Engine::App().content.StartLoading<Engine::Atlas>(spriteAtlasRef.Address());
    arrivals += handle.WhenDone([isRepeated, callback = std::move(callback)](const Atlas& atlas) {
        if (isRepeated)
            Engine::Log::Warning("Repeating of loading operation. SpriteAtlas " + (atlas ? atlas->name : "null"));
        callback(atlas);
    });
}

void SpriteAtlasLoading::SpriteAtlasLoader::Unload(const SpriteAtlasRef& spriteAtlasRef,
                                                   const AtlasCallback& onRemoveCallback) {
    // Takes the entry out first, so a Load() from within the callback starts afresh.
    auto handle = asyncOperationHandles.extract(spriteAtlasRef);
    if (!handle) return;
    // Comes before Release(), so the manager gets the atlas whose name it needs while the handle
    // still has it.
    onRemoveCallback(handle.mapped().Result());
    handle.mapped().Release();
}

void SpriteAtlasLoading::SpriteAtlasLoaderProcess::Load(const std::vector<SpriteAtlasRef>& spriteAtlasRefs,
                                                        std::function<void()> callback) {
    // With no references no load would report back, so the callback is called here.
    if (spriteAtlasRefs.empty()) return callback();
    // Counts reports, not different atlases: a reference listed twice is loaded once but reports
    // twice, as counted.
    const auto onLoaded = Engine::AfterAll(spriteAtlasRefs.size(), std::move(callback));
    for (const SpriteAtlasRef& reference : spriteAtlasRefs)
        loader.Load(reference, [&manager = manager, onLoaded](const Atlas& atlas) {
            // Added before it is counted, so the final callback finds every loaded atlas in the
            // manager.
            manager.AddAtlas(atlas);
            onLoaded();
        });
}

void SpriteAtlasLoading::SpriteAtlasLoaderProcess::Unload(const std::vector<SpriteAtlasRef>& spriteAtlasRefs) {
    for (const SpriteAtlasRef& reference : spriteAtlasRefs)
        loader.Unload(reference, [this](const Atlas& atlas) { manager.RemoveAtlas(atlas); });
}

void PreloadSpriteAtlas::SpriteAtlasPreloader::Initialize(std::function<void()> callback) {
    if (std::exchange(isInitialized, true)) return;
    std::vector<SpriteAtlasRef> references;
    for (auto& config : Engine::App().content.LoadAll<PreloadSpriteAtlasConfig>("PreloadSpriteAtlasConfig"))
        references.insert(references.end(), config->SpriteAtlases.begin(), config->SpriteAtlases.end());
    // If the configs list nothing, the callback runs before this call returns.
    process.Load(references, std::move(callback));
}

} // namespace Modules::General
