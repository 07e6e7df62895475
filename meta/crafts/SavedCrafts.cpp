/*
 * Keeps the results of crafts in two places: choices and the placement of pictures go into the
 * QuonStorage record, the pictures themselves into PNG files in the data folder. A record entry
 * and its file share the picture's name, and a picture can only be shown again if both are there.
 * SaveResult() fills the cache in memory at once and leaves the files to a background job.
 * FinishWriting() collects that job and keeps what it could not write, so that a later attempt can
 * include it. LoadPictures() and UnloadPictures() work on the same cache.
 */
#include "meta/crafts/SavedCrafts.h"

#include "app/storage/StorageManager.h"
#include "base/Guid.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Json.h"
#include "engine/drawing/PictureFile.h"
#include "engine/drawing/Texture.h"
#include "engine/files/Files.h"
#include "engine/time/FramePatience.h"
#include "minigames/framework/MinigameResult.h"

#include <algorithm>
#include <utility>

namespace Dodi {

namespace {

using OptionalSprite = std::optional<QuonMinigames::FinalRenderedResult::RenderedSprite>;

std::string NameOf(const std::string& textureName, int index) { return textureName + "_" + std::to_string(index); }
std::string ShadowNameOf(const std::string& name) { return name + "_shadow"; }
// The name becomes part of the path as it is, so names that may come from the server go through
// Files::IsName() before they are read or written here.
std::string PathOf(const std::string& name) { return Engine::App().settings.dataFolder + "/" + name + ".png"; }

void MarkForSaving() {
    auto& storage = Storage::GetOrCreate<QuonStorage>();
    if (storage.SaveId.empty()) storage.SaveId = Base::NewGuid();
    Storage::MarkForSaving<QuonStorage>();
}

using Pictures = std::map<std::string, QuonMinigames::FinalRenderedResult::RenderedSprite>; // by path of their files

/// Saves the place of a picture, and adds it to `pictures`.
RenderedSprite Save(const std::string& name, const OptionalSprite& sprite, Pictures& pictures) {
    // A view without a picture leaves an older placement and file of this name as they are. The
    // empty result goes into the cache, where LoadPictures() takes it for not loaded and turns to
    // the file.
    if (!sprite || !sprite->Image) return {};
    Storage::GetOrCreate<QuonStorage>().SpritesParams[name] = {.PositionX = sprite->Position.x,
                                                               .PositionY = sprite->Position.y,
                                                               .ParentSizeX = sprite->ParentRectSize.x,
                                                               .ParentSizeY = sprite->ParentRectSize.y,
                                                               .SizeX = sprite->Size.x,
                                                               .SizeY = sprite->Size.y};
    pictures[PathOf(name)] = *sprite;
    return {sprite->Image, sprite->Position, sprite->Size, sprite->ParentRectSize};
}

/// Returns nullopt without a readable file, and an empty picture if the save doesn't have its position.
std::optional<RenderedSprite> Load(const std::string& name) {
    const auto png = Engine::Files::Read(PathOf(name));
    if (!png) return std::nullopt;
    const auto& allParams = Storage::GetOrCreate<QuonStorage>().SpritesParams;
    const auto found = allParams.find(name);
    if (found == allParams.end()) {
        Engine::Log::Error("Unable to find QUON sprite params for " + name);
        // An empty picture, unlike nullopt, lets LoadPictures() keep the pair: a shadow without a
        // placement doesn't remove its subject. The pair still counts as not loaded, so the next
        // call reads the files again.
        return RenderedSprite();
    }
    constexpr int maxSide = 2048; // twice the size of the game's own pictures; a server may send anything
    const auto image = Engine::ReadPicture(*png, PathOf(name), maxSide);
    if (!image) {
        Engine::Log::Error(image.GetError().ToText());
        // The record keeps the placement, so from now on MissingNames() lists this picture.
        Engine::Files::Delete(PathOf(name)); // so that it is downloaded again
        return std::nullopt;
    }
    // Size comes before the size of the parent here, the other way round than in the record.
    const QuonStorage::SpriteParams& params = found->second;
    return RenderedSprite{*image,
                          {params.PositionX, params.PositionY},
                          {params.SizeX, params.SizeY},
                          {params.ParentSizeX, params.ParentSizeY}};
}

} // namespace

void QuonStorage::SpriteParams::Describe(Base::Fields& f) {
    f("PositionX", PositionX)("PositionY", PositionY)("ParentSizeX", ParentSizeX)("ParentSizeY", ParentSizeY)(
        "SizeX", SizeX)("SizeY", SizeY);
}

void QuonStorage::MinigameProperties::Describe(Base::Fields& f) {
    f("MinigameType", MinigameType)("IsTutorialShown", IsTutorialShown)("ShowCount", ShowCount);
}

void QuonStorage::Describe(Base::Fields& f) {
    f("MinigameDataResults", MinigameDataResults)("MinigamesProperties", MinigamesProperties);
    f("SaveId", SaveId)("SpritesParams", SpritesParams)("FinishedQuest", FinishedQuest);
}

std::vector<std::string> CraftPictures::Names(bool haveFile) {
    std::vector<std::string> names;
    // One comparison serves both lists. A name that can't be a file name appears in neither, so it
    // is not reported as missing.
    for (auto& [name, params] : Storage::GetOrCreate<QuonStorage>().SpritesParams)
        if (Engine::Files::IsName(name) && Engine::Files::Exists(PathOf(name)) == haveFile) names.push_back(name);
    return names;
}

/// Returns true if the save has a picture with this name, which may come from the server.
static bool HasPicture(const std::string& name) {
    return Engine::Files::IsName(name) && Storage::GetOrCreate<QuonStorage>().SpritesParams.contains(name);
}

std::optional<std::string> CraftPictures::Read(const std::string& name) {
    return HasPicture(name) ? Engine::Files::Read(PathOf(name)) : std::nullopt;
}

void CraftPictures::Write(const std::string& name, const std::string& png) {
    if (HasPicture(name)) Engine::Files::Write(PathOf(name), png);
}

void CraftPictures::Delete(const std::vector<std::string>& names) {
    for (const std::string& name : names) Engine::Files::Delete(PathOf(name));
}

void SavedCrafts::Begin(QuonEnumGames kind) {
    auto& allProperties = Storage::GetOrCreate<QuonStorage>().MinigamesProperties;
    // Removing before adding leaves one entry for each kind, even if the save had several.
    std::erase_if(allProperties, [kind](const auto& properties) { return properties.MinigameType == kind; });
    allProperties.push_back({.MinigameType = kind, .ShowCount = {}});
    MarkForSaving();
}

void SavedCrafts::SaveResult(const std::string& textureName, const std::string& dataKey,
                             const QuonMinigames::MinigameResult& result) {
    if (!dataKey.empty()) {
        auto& data = Storage::GetOrCreate<QuonStorage>().MinigameDataResults;
        auto record = std::ranges::find(data, dataKey, &QuonStorage::MinigameData::Key);
        // For a new key, `record` is end(), and insert() returns the place of the new entry. So
        // both cases go on with a valid iterator, and a repeated craft replaces its earlier
        // choices.
        if (record == data.end()) record = data.insert(record, {.Key = dataKey, .Result = {}});
        record->Result = result.GetData();
    }
    const bool isValidName = Engine::Files::IsName(textureName); // the name may come from the server
    if (!isValidName) {
        if (!textureName.empty()) Engine::Log::Error("This cannot be the name of a picture: " + textureName);
        // The choices above may have changed already, so the record has to be marked even without
        // pictures.
        return MarkForSaving(); // without a name no picture can be saved
    }
    // The job of the previous craft has to be collected before `writing` gets a new one. What it
    // failed to write is then in `unwritten` and joins the new job.
    FinishWriting();
    Pictures pictures;
    int index = 0;
    for (auto& views : result.FinalRenderedResult)
        for (auto& view : views) {
            // The index runs on across the groups: two groups with two and one views become
            // "vase_0", "vase_1" and "vase_2". LoadPictures() counts in the same way.
            const std::string name = NameOf(textureName, index++);
            loaded[name] = {Save(name, view.Subject, pictures), Save(ShadowNameOf(name), view.Shadow, pictures)};
        }
    // The job works on its own copies and touches no member. Older failed files go in first, so
    // that a new picture with the same path replaces the old contents instead of being overwritten
    // by them.
    writing = Base::BackgroundResult<Files>([pictures, files = std::exchange(unwritten, {})]() mutable {
        for (auto& [path, picture] : pictures) files[path] = Engine::ToPng(*picture.ImageForFile());
        return Write(std::move(files));
    });
    if (Engine::App().The<Engine::FramePatience>().waits) FinishWriting(); // nobody watches the game
    // Waiting for the job at this signal keeps the picture files ahead of the save that refers to
    // them.
    saving = Storage::Instance()->Formatting.Subscribe([this] { FinishWriting(); });
    MarkForSaving();
}

SavedCrafts::Files SavedCrafts::Write(Files files) {
    // Written files are removed from the map, so what remains is what has to be tried again.
    std::erase_if(files, [](const auto& file) {
        const bool isWritten = Engine::Files::Write(file.first, file.second) == Engine::FileResult::Done;
        if (!isWritten) Engine::Log::Error("The picture of a craft could not be saved: " + file.first);
        return isWritten;
    });
    return files;
}

void SavedCrafts::FinishWriting() {
    // Emptying `writing` first makes a second call do nothing. Get() waits for the job. Its result
    // may replace `unwritten`, because SaveResult() moved the older contents into that same job.
    if (writing.HasBegun()) unwritten = std::exchange(writing, {}).Get();
}

std::vector<SpritePair> SavedCrafts::LoadPictures(const std::string& textureName, int count) {
    std::vector<SpritePair> pictures;
    if (!Engine::Files::IsName(textureName)) return pictures;
    for (int i = 0; i < count; ++i) {
        const std::string name = NameOf(textureName, i);
        SpritePair& cached = loaded[name];
        if (!cached.Subject.Image || !cached.Shadow.Image) {
            const auto subject = Load(name), shadow = Load(ShadowNameOf(name));
            // Pictures after a gap move up: if "vase_1" of three is missing, the result has
            // "vase_0" and "vase_2". So a position in the result needn't be the index in the name.
            if (!subject || !shadow) continue;
            cached = {*subject, *shadow};
        }
        pictures.push_back(cached);
    }
    return pictures;
}

void SavedCrafts::UnloadPictures(const std::string& textureName, int count) {
    FinishWriting();
    // Tries the failed files once more, this time while the caller waits. If one still fails, even
    // one of another craft, nothing is freed.
    unwritten = Write(std::move(unwritten));
    if (!unwritten.empty()) return; // without files, they could not be loaded again
    for (int i = 0; i < count; ++i) loaded.erase(NameOf(textureName, i));
}

std::map<std::string, std::string> SavedCrafts::ChoicesOf(const std::string& dataKey) {
    std::map<std::string, std::string> choices;
    const auto& data = Storage::GetOrCreate<QuonStorage>().MinigameDataResults;
    const auto record = std::ranges::find(data, dataKey, &QuonStorage::MinigameData::Key);
    // An unknown key, or a result that can't be parsed, gives an empty map.
    if (record == data.end()) return choices;
    if (const auto json = Engine::Json::Parse(record->Result))
        for (auto& [part, choice] : json->Members()) choices[part] = choice.Text();
    return choices;
}

} // namespace Dodi
