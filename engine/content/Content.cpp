/*
 * Loads assets by kind and address, shares them between callers and unloads them. Load() fetches
 * at once, while StartLoading() queues a request that Run() works off later. Both ways lead to
 * Store::Fetch(), which calls the loader of the kind, stores the result in the entry and answers
 * the waiting requests. An entry finds its asset by a weak pointer and keeps it by a shared one,
 * so an asset that the store has let go of is found again while others use it. Loaders can call
 * Publish() early, so that assets may refer to each other in a circle.
 */
#include "engine/content/Content.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Downloaded.h"
#include "engine/content/FieldReader.h"
#include "engine/content/RegisterEngine.h"
#include "engine/content/TemplateLoader.h"
#include "engine/drawing/Blocks.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/files/Files.h"
#include "engine/scene/Copy.h"
#include "engine/time/FramePatience.h"

#include <algorithm>
#include <deque>
#include <filesystem>
#include <map>
#include <unordered_map>

namespace Engine {

/// All kinds of assets, with what has been loaded and the open requests.
struct Content::Store {
    using Request = std::shared_ptr<AssetLoad::Request>;

    struct Entry {
        std::shared_ptr<void> keptAsset; // keeps the asset loaded; always null if AssetKind::areParts is set
        std::weak_ptr<void> asset;
        std::vector<Request> waiting;
        int requests = 0; // that have not been released
        bool isBeingLoaded = false;
        bool isPinned = false; // was loaded by Load(), which nobody releases
        bool hasFile = false;  // a file has been found
    };
    struct Kind {
        AssetKind settings;
        std::map<std::string, Entry, std::less<>> entries;
    };
    // The references stay valid while loaders and callbacks add entries, because both maps keep
    // their elements in place and nothing erases any.
    struct FoundEntry {
        Kind& kind;
        const std::string& address; // without the kind's folder
        Entry& entry;
    };

    Content& content;
    const std::string folder;
    // Is initialized with `content`, which must therefore be declared before it.
    TemplateLoader templates{content};
    std::unordered_map<Base::TypeKey, Kind> kinds;
    // May still name requests that Wait(), Load() or Release() have settled; Run() skips these.
    std::deque<std::pair<Base::TypeKey, std::string>> queue;

    ~Store();

    static std::string_view WithoutFolder(const AssetKind& kind, std::string_view address);
    FoundEntry Find(Base::TypeKey kind, std::string_view address);
    static void Keep(const FoundEntry& found, const std::shared_ptr<void>& asset) {
        if (!found.kind.settings.areParts) found.entry.keptAsset = asset;
    }
    /// Returns the asset, and loads it if necessary. Answers all requests that wait for it.
    std::shared_ptr<void> Fetch(const FoundEntry& found);
    void Release(AssetLoad::Request& request);

    struct File {
        std::string path;
        bool exists = false;
    };
    /// Returns the file of an asset, shipped or downloaded, or where it would be. Empty if this is no valid address.
    std::optional<File> FileOf(const AssetKind& kind, const std::string& address) const;
    Base::Result<std::shared_ptr<void>> LoadFile(const AssetKind& kind, const std::string& address) const;
    Base::Result<std::shared_ptr<void>> LoadConfig(const std::string& address, const std::string& path);
    void Fill(const Base::RecordType& type, void* record, const Json& json, const std::string& path) const;
};

// A callback of StartCopying() holds the state that holds its own request. Dropping the callbacks
// breaks this circle for requests that were never answered.
Content::Store::~Store() {
    for (auto& [key, kind] : kinds)
        for (auto& [address, entry] : kind.entries)
            for (auto& request : entry.waiting) request->done.DisconnectAll();
}

// For the folder "templates", length is 9: "Templates/Rooms/Kitchen" has its slash at 9 and
// becomes "Rooms/Kitchen", while "templatesOld/Room" stays as it is.
std::string_view Content::Store::WithoutFolder(const AssetKind& kind, std::string_view address) {
    const std::size_t length = kind.folder.size();
    const bool hasFolder = address.size() > length && address[length] == '/' &&
                           Base::EqualIgnoringCase(address.substr(0, length), kind.folder);
    return hasFolder ? address.substr(length + 1) : address;
}

// Creates the kind and the entry if they are new, even for an address without a file. The folder
// is cut off first, so that both spellings of an address share one entry.
Content::Store::FoundEntry Content::Store::Find(Base::TypeKey kind, std::string_view address) {
    Kind& known = kinds[kind];
    address = WithoutFolder(known.settings, address);
    auto found = known.entries.find(address);
    if (found == known.entries.end()) found = known.entries.emplace(address, Entry()).first;
    return {known, found->first, found->second};
}

auto Content::Store::FileOf(const AssetKind& kind, const std::string& address) const -> std::optional<File> {
    const std::string name = address + kind.extension;
    const auto path = Files::Inside(folder + "/" + kind.folder, name);
    if (!path) return {};
    // Without an extension the file is taken to exist unseen, so the loader is called in any case.
    if (kind.extension.empty() || Files::Exists(*path)) return File{*path, true};
    const auto downloaded = Files::Inside(DownloadedContent() + "/" + kind.folder, name);
    return Files::Exists(*downloaded) ? File{*downloaded, true} : File{*path, false};
}

Base::Result<std::shared_ptr<void>> Content::Store::LoadFile(const AssetKind& kind, const std::string& address) const {
    const auto file = FileOf(kind, address);
    if (!kind.load || !file) return Base::Error{"this is not the address of an asset", address};
    // A null asset is no error here; Fetch() decides whether to report it.
    if (!file->exists && !kind.hasStandIns) return std::shared_ptr<void>();
    try {
        auto loaded = kind.load(address, file->path);
        return loaded ? std::move(loaded) : loaded.GetError().Within(file->path);
    } catch (const std::exception& exception) {
        return Base::Error{exception.what(), file->path};
    }
}

std::shared_ptr<void> Content::Store::Fetch(const FoundEntry& found) {
    auto& [kind, address, entry] = found;
    std::shared_ptr<void> asset = entry.asset.lock();
    // A loader may ask for its own asset again, for instance through a circle of references. It
    // gets what Publish() has set, or null, instead of loading without end.
    if (asset || entry.isBeingLoaded) return asset;

    entry.isBeingLoaded = true;
    auto loaded = LoadFile(kind.settings, address);
    entry.isBeingLoaded = false;
    if (loaded) asset = std::move(*loaded);
    Keep(found, asset);
    // After a failure, this also clears what the loader has published.
    entry.asset = asset;
    // Taken out before handlers run, because a callback may add a new request to the same entry.
    const auto waiting = std::exchange(entry.waiting, {});
    // A missing asset is only reported if a request waits for it; otherwise Load() just returns
    // null.
    if (!loaded)
        content.Report(loaded.GetError());
    else if (!asset && !waiting.empty())
        content.Report({"There is no such asset", address});

    if (!asset) entry.requests = 0; // the next request tries again
    for (auto& request : waiting) {
        // An earlier callback in this loop may have released it.
        if (request->isReleased) continue;
        // Asset and flag are set before the signal is raised, because callbacks read the result,
        // and a WhenDone() inside one must see that the load is done.
        request->asset = asset;
        request->isDone = true;
        request->done.RaiseGuarded([&] { Log::Exception("a call that waited for '" + address + "'"); });
    }
    return asset;
}

void Content::Store::Release(AssetLoad::Request& request) {
    request.isReleased = true;
    request.done.DisconnectAll();
    request.asset.reset();
    // The request of CheckFolder() has no kind and belongs to no entry.
    if (!request.kind) return;
    const auto& [kind, address, entry] = Find(request.kind, request.address);
    std::erase_if(entry.waiting, [&](const Request& other) { return other.get() == &request; });
    // A failure or UnloadUnused() sets the count to 0 while handles are still out. If two requests
    // have failed, their later releases must leave it at 0.
    if (entry.requests > 0) --entry.requests;
    // Gives up only the store's own hold. Whoever still uses the asset keeps it alive, and the
    // weak pointer can find it.
    if (entry.requests == 0 && !entry.isPinned && !kind.settings.isLasting) entry.keptAsset.reset();
}

void Content::Store::Fill(const Base::RecordType& type, void* record, const Json& json, const std::string& path) const {
    FieldReader reader({.strict = true, .types = &JsonTypes::OfContent()});
    reader.Read(json, type, record);
    // Errors in fields do not fail the load: the caller goes on with the record.
    for (auto& error : reader.errors) content.Report(error.Within(path));
}

Base::Result<std::shared_ptr<void>> Content::Store::LoadConfig(const std::string& address, const std::string& path) {
    const auto text = Files::Read(path);
    // Without a file, an empty object leads to a config with its default values.
    auto json = text ? Json::Parse(*text) : Json::Object();
    if (!json) {
        content.Report(json.GetError().Within(path));
        json = Json::Object(); // a known class still has its default values
    }
    const std::string name = address.substr(address.rfind('/') + 1);
    // Without a "$type", the file name is the class: "Shop/Prices" makes a "Prices". An address
    // without a slash is taken whole, as npos + 1 is 0.
    const std::string className = (*json)["$type"].Text(name);
    std::shared_ptr<Config> config = content.configs.Make(className);
    if (!config) {
        // With neither file nor class the asset is simply missing; a file of an unknown class is
        // an error.
        if (!text) return std::shared_ptr<void>();
        return Base::Error{"There is no class '" + className + "' of configs", "$type"};
    }
    config->name = name;
    // Published before the fields are read, so that a config they name can refer back to this one.
    // Until Fill() returns, it sees an object that is only partly filled.
    content.Publish(Base::TypeKey::Of<Config>(), address, config);
    Fill(Base::fieldType<Config>, config.get(), *json, path);
    // The void pointer must come from a Config pointer, not from one to the derived class, because
    // AssetKinds::Cast() turns it back into a Config.
    return std::shared_ptr<void>(std::move(config));
}

// --- requests

Base::Connection AssetLoad::WhenDone(std::function<void()> call) const {
    if (!IsValid()) return {};
    if (!IsDone()) return request->done.SubscribeOnce(std::move(call));
    call();
    return {};
}

// Answers the other requests for this asset as well. Inside the asset's own loader, Fetch()
// returns early and the request is still open afterwards.
void AssetLoad::Wait() const {
    if (!IsValid() || IsDone()) return;
    Content& content = App().content;
    content.store->Fetch(content.store->Find(request->kind, request->address));
}

void AssetLoad::Release() {
    if (IsValid()) App().content.store->Release(*request);
}

AssetLoad StartLoading(Base::TypeKey kind, const std::string& address) {
    return App().content.StartLoading(kind, address);
}

Base::Connection Copying::WhenDone(std::function<void(SceneObject*)> call) const {
    if (!state) return {};
    // StartCopying() has subscribed first, so the copy is made before this call. It is null if the
    // load has failed, the parent was gone or the copy has been destroyed.
    return state->source.WhenDone([call = std::move(call), state = state] { call(state->copy.Get()); });
}

// Before the load is done, this drops the callback that would make the copy; afterwards it
// destroys the copy.
void Copying::Release() {
    if (!state) return;
    state->source.Release();
    if (SceneObject* copy = state->copy.Get()) copy->Destroy();
}

// --- content

Content::Content(std::string folder) : store(new Store{*this, std::move(folder)}) {
    AddKind<SceneObject>({.folder = "templates",
                          .extension = ".json",
                          .load = [this](auto& address, auto& path) { return store->templates.Load(address, path); },
                          .hasStandIns = true});
    // Configs are lasting, because values changed in place would be lost if they were unloaded and
    // read again.
    AddKind<Config>({.folder = "configs",
                     .extension = ".json",
                     .load = [this](auto& address, auto& path) { return store->LoadConfig(address, path); },
                     .hasStandIns = true,
                     .isLasting = true});
    RegisterEngine(*this);
}

Content::~Content() = default;

void Content::AddKind(Base::TypeKey key, AssetKind kind) { store->kinds[key].settings = std::move(kind); }

void Content::Report(const Base::Error& error) {
    Base::Error reported = error;
    // The slash keeps a folder "data" from matching a place in "data2".
    if (reported.place.starts_with(store->folder + "/")) // a built copy: name the file in the project instead
        reported.place.replace(0, store->folder.size(), "content");
    Log::Error(reported.ToText());
    LoadingFailed.RaiseGuarded([] { Log::Exception("a handler of a loading error"); }, reported);
}

std::shared_ptr<void> Content::Load(Base::TypeKey kind, std::string_view address) {
    const Store::FoundEntry found = store->Find(kind, address);
    // Set before the load, so that a release inside a callback does not drop the asset.
    found.entry.isPinned = true;
    auto asset = store->Fetch(found);
    // Fetch() returns early for an asset that is alive but no longer kept, so it is kept again
    // here.
    Store::Keep(found, asset);
    return asset;
}

bool Content::Has(Base::TypeKey kind, std::string_view address) {
    // Other kinds are loaded and pinned to find out. For a config only a file counts, since a
    // known class yields one even without a file.
    if (kind != Base::TypeKey::Of<Config>()) return Load(kind, address) != nullptr;
    const Store::FoundEntry found = store->Find(kind, address);
    // Only a found file is remembered, as a missing one may still be downloaded.
    if (!found.entry.hasFile) {
        const auto file = store->FileOf(found.kind.settings, found.address);
        found.entry.hasFile = file && file->exists;
    }
    return found.entry.hasFile;
}

AssetLoad Content::StartLoading(Base::TypeKey kind, std::string_view address) {
    const Store::FoundEntry found = store->Find(kind, address);
    Store::Entry& entry = found.entry;
    auto request = std::make_shared<AssetLoad::Request>(kind, std::string(address), entry.asset.lock());
    ++entry.requests;
    // An asset that is being loaded may already be published but only partly filled, so its
    // request waits for the end of Fetch().
    request->isDone = request->asset && !entry.isBeingLoaded;
    if (request->isDone) {
        Store::Keep(found, request->asset);
    } else {
        // One place in the queue is enough, because Fetch() answers all requests that wait in the
        // entry.
        if (entry.waiting.empty()) store->queue.emplace_back(kind, address);
        entry.waiting.push_back(request);
    }
    return AssetLoad(std::move(request));
}

Copying Content::StartCopying(std::string_view address, SceneObject* parent) {
    Copying copying;
    copying.state = std::make_shared<Copying::State>(StartLoading<SceneObject>(address));
    // A null `parent` in the callback can mean that none was given or that it has been destroyed
    // since. `isBelow` tells these apart: in the second case no copy is made, instead of one
    // without a parent.
    const auto copy = [state = copying.state, parent = Ref(parent), isBelow = parent != nullptr] {
        const auto source = state->source.Result();
        if (source && (parent || !isBelow)) state->copy = &Copy(*source, parent.Get());
    };
    copying.state->source.WhenDone(copy).Release();
    return copying;
}

AssetLoad Content::CheckFolder() {
    auto request = std::make_shared<AssetLoad::Request>();
    App().Post([this, request] {
        if (request->isReleased) return;
        if (Files::Exists(store->folder))
            request->asset = std::make_shared<bool>(true);
        else
            Report({"There is no content", store->folder});
        request->isDone = true;
        request->done.RaiseGuarded([] { Log::Exception("a call that waited for the content"); });
    });
    return AssetLoad(std::move(request));
}

void Content::Run() {
    const FrameShare share;
    while (!store->queue.empty()) {
        // Moved out of the queue before it is popped, because Fetch() needs the address and may
        // add to the queue.
        const auto [kind, address] = std::move(store->queue.front());
        store->queue.pop_front();
        const Store::FoundEntry found = store->Find(kind, address);
        if (found.entry.waiting.empty()) continue;
        store->Fetch(found);
        // Checked after a load, so that each call with open requests gets at least one done,
        // however little time is left.
        if (share.IsUsedUp()) break;
    }
}

void Content::UnloadUnused() {
    FreeDecoders();
    // An atlas stays loaded while a config holds one of its sprites. The device can free its pixels all the same.
    if (auto* device = App().drawing.Device()) device->ReleaseUnused();
    // Ends with the first pass that frees nothing. An atlas visited before the last template that
    // uses it is only freed in the next pass.
    for (bool found = true; found;) { // once an asset is gone, others may be unused
        found = false;
        for (auto& [key, kind] : store->kinds) {
            if (kind.settings.isLasting) continue;
            for (auto& [address, entry] : kind.entries) {
                // A count of 1 means that only the store holds the asset. A request that is done
                // holds it too, as long as a handle exists.
                if (!entry.keptAsset || entry.keptAsset.use_count() > 1 || entry.isBeingLoaded) continue;
                // The use count does not show references to a template's objects, so the loader is
                // asked as well.
                if (key == Base::TypeKey::Of<SceneObject>() &&
                    TemplateLoader::IsReferredTo(*static_cast<SceneObject*>(entry.keptAsset.get())))
                    continue;
                entry.keptAsset.reset();
                // Handles that were dropped without Release() are still counted, so the count
                // starts afresh.
                entry.requests = 0;
                entry.isPinned = false;
                found = true;
            }
        }
    }
}

std::vector<std::string> Content::List(Base::TypeKey kind, std::string_view subfolder) const {
    const AssetKind& settings = store->kinds[kind].settings;
    subfolder = Store::WithoutFolder(settings, subfolder);
    if (settings.list) return settings.list(std::string(subfolder));

    std::vector<std::string> addresses;
    const auto root = std::filesystem::path(store->folder) / settings.folder;
    // With an error code, a folder that does not exist gives an empty list instead of an
    // exception.
    std::error_code error;
    for (std::filesystem::recursive_directory_iterator entry(root / subfolder, error), end; !error && entry != end;
         entry.increment(error)) {
        // Relative to the kind's folder, not to the subfolder, so that Load() accepts it: listing
        // "Rooms" finds "Rooms/Kitchen.json" and returns "Rooms/Kitchen".
        std::string address = entry->path().lexically_relative(root);
        if (!address.ends_with(settings.extension) || !entry->is_regular_file(error)) continue;
        address.resize(address.size() - settings.extension.size());
        addresses.push_back(std::move(address));
    }
    // The order in which a directory is walked is unspecified.
    std::ranges::sort(addresses);
    return addresses;
}

// Compares with the pointers as they were stored: a component of a template is not found, only its
// root object is. Returns the address without the folder.
std::string Content::AddressOf(const void* asset) const {
    for (auto& [key, kind] : store->kinds)
        for (auto& [address, entry] : kind.entries)
            if (entry.asset.lock().get() == asset) return address;
    return {};
}

Base::Result<std::shared_ptr<void>> Content::LoadRecord(const Base::RecordType& type, std::shared_ptr<void> record,
                                                        const std::string& path) {
    const auto text = Files::Read(path);
    // A missing file gives a null asset, not an error, and leaves the report to Fetch().
    if (!text) return std::shared_ptr<void>();
    const auto json = Json::Parse(*text);
    if (!json) return json.GetError();
    store->Fill(type, record.get(), *json, path);
    return record;
}

// Sets only the weak pointer, so the caller must hold the asset until Fetch() has taken it over.
void Content::Publish(Base::TypeKey kind, const std::string& address, const std::shared_ptr<void>& asset) {
    store->Find(kind, address).entry.asset = asset;
}

bool Content::IsBeingLoaded(Base::TypeKey kind, std::string_view address) {
    return store->Find(kind, address).entry.isBeingLoaded;
}

} // namespace Engine
