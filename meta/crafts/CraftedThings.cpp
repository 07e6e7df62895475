/*
 * Stores what the player makes in crafts: choices and picture positions go into QuonStorage, the
 * pictures into PNG files in the data folder. Keep() writes all of them and fills a cache in
 * memory, from which LoadPictures() serves, reading files only for what the cache lacks.
 * CraftPictures works on the same files by name, with SpritesParams as the list of pictures that
 * belong to the save. An entry there and its file can exist without each other, so both are
 * checked.
 */
#include "meta/crafts/CraftedThings.h"

#include "app/storage/StorageManager.h"
#include "base/Guid.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Json.h"
#include "engine/drawing/PictureFile.h"
#include "engine/drawing/Texture.h"
#include "engine/files/Files.h"
#include "minigames/framework/MinigameResult.h"

#include <algorithm>

namespace Dodi {

namespace {

using Made = std::optional<QuonMinigames::FinalRenderedResult::RenderedSprite>;

std::string NameOf(const std::string& textureName, int index) { return textureName + "_" + std::to_string(index); }
std::string ShadowOf(const std::string& name) { return name + "_shadow"; }
std::string FileOf(const std::string& name) { return Engine::App().settings.dataFolder + "/" + name + ".png"; }

// Changes to QuonStorage in these methods are marked through here, so that the storage has its id
// before it is saved.
void MarkForSaving() {
    auto& storage = Storage::GetOrCreate<QuonStorage>();
    if (storage.SaveId.empty()) storage.SaveId = Base::NewGuid();
    Storage::MarkForSaving<QuonStorage>();
}

RenderedSprite Save(const std::string& name, const Made& made) {
    if (!made || !made->Image) return {};
    const auto& [position, size, frame, image] = *made;
    // The braces fill SpriteParams in the order of its fields, so the frame, stored as the parent
    // size, goes between position and size. The place is noted before the file is written: if
    // writing a new picture fails, Names(false) lists it.
    Storage::GetOrCreate<QuonStorage>().SpritesParams[name] = {position.x, position.y, frame.x,
                                                               frame.y,    size.x,     size.y};
    if (Engine::Files::Write(FileOf(name), Engine::ToPng(*made->ImageForFile())) != Engine::FileResult::Done)
        // the picture stays visible until the game ends
        Engine::Log::Error("The picture of a craft could not be saved: " + FileOf(name));
    return {image, position, size, frame};
}

/// Returns nullopt without a file, and an empty picture if the save doesn't have its position.
std::optional<RenderedSprite> Load(const std::string& name) {
    const auto png = Engine::Files::Read(FileOf(name));
    if (!png) return std::nullopt;
    const auto& places = Storage::GetOrCreate<QuonStorage>().SpritesParams;
    const auto place = places.find(name);
    // An empty picture, unlike nullopt, counts as present in LoadPictures(), so the other one of
    // the pair is still returned.
    if (place == places.end()) {
        Engine::Log::Error("Unable to find QUON sprite params for " + name);
        return RenderedSprite();
    }
    constexpr int longestSide = 2048; // twice the size of the game's own pictures; a server may send anything
    const auto image = Engine::ReadPicture(*png, FileOf(name), longestSide);
    if (!image) {
        Engine::Log::Error(image.GetError().ToText());
        Engine::Files::Delete(FileOf(name)); // so that it is downloaded again
        return std::nullopt;
    }
    const QuonStorage::SpriteParams& at = place->second;
    return RenderedSprite{*image, {at.PositionX, at.PositionY}, {at.SizeX, at.SizeY}, {at.ParentSizeX, at.ParentSizeY}};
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
    // IsName() is tested first, so an entry that cannot be a file name never becomes a path. A
    // shadow has its own entry, so a pair gives two names.
    for (auto& [name, place] : Storage::GetOrCreate<QuonStorage>().SpritesParams)
        if (Engine::Files::IsName(name) && Engine::Files::Exists(FileOf(name)) == haveFile) names.push_back(name);
    return names;
}

std::optional<std::string> CraftPictures::Read(const std::string& name) {
    // A picture must be listed in the save to be read, so other files in the data folder can't be
    // fetched by their names.
    const bool isKnown = Storage::GetOrCreate<QuonStorage>().SpritesParams.contains(name);
    return isKnown && Engine::Files::IsName(name) ? Engine::Files::Read(FileOf(name)) : std::nullopt;
}

void CraftPictures::Write(const std::string& name, const std::string& png) {
    const bool isKnown = Storage::GetOrCreate<QuonStorage>().SpritesParams.contains(name);
    if (isKnown && Engine::Files::IsName(name)) Engine::Files::Write(FileOf(name), png);
}

void CraftPictures::Delete(const std::vector<std::string>& names) {
    for (const std::string& name : names) Engine::Files::Delete(FileOf(name));
}

void CraftedThings::Begin(QuonEnumGames kind) {
    auto& known = Storage::GetOrCreate<QuonStorage>().MinigamesProperties;
    // Erasing first leaves one entry for each kind, and the kind begun last stands at the end.
    std::erase_if(known, [kind](const auto& properties) { return properties.MinigameType == kind; });
    known.push_back({.MinigameType = kind, .ShowCount = {}});
    MarkForSaving();
}

void CraftedThings::Keep(const std::string& textureName, const std::string& dataKey,
                         const QuonMinigames::MinigameResult& result) {
    if (!dataKey.empty()) {
        auto& data = Storage::GetOrCreate<QuonStorage>().MinigameDataResults;
        auto known = std::ranges::find(data, dataKey, &QuonStorage::MinigameData::Key);
        // insert() may move the vector's elements, so the iterator it returns must replace the old
        // one.
        if (known == data.end()) known = data.insert(known, {.Key = dataKey, .Result = {}});
        known->Result = result.GetData();
    }
    const bool isName = Engine::Files::IsName(textureName); // the name may come from the server
    if (!isName) {
        if (!textureName.empty()) Engine::Log::Error("This cannot be the name of a picture: " + textureName);
        // The choices above may already have changed, so they are marked for saving even though no
        // picture follows.
        return MarkForSaving(); // without a name no picture can be saved
    }
    int index = 0;
    // The index runs on through all groups of views: groups of two and one give _0, _1 and _2.
    // LoadPictures() numbers them the same way, so its count is the total over all groups.
    for (auto& views : result.FinalRenderedResult)
        for (auto& view : views) {
            const std::string name = NameOf(textureName, index++);
            loaded[name] = {Save(name, view.Subject), Save(ShadowOf(name), view.Shadow)};
        }
    MarkForSaving();
}

std::vector<SpritePair> CraftedThings::LoadPictures(const std::string& textureName, int count) {
    std::vector<SpritePair> pictures;
    if (!Engine::Files::IsName(textureName)) return pictures;
    for (int i = 0; i < count; ++i) {
        const std::string name = NameOf(textureName, i);
        SpritePair& known = loaded[name];
        // A pair is taken from memory only when both images are there; otherwise both files are
        // read.
        if (!known.Subject.Image || !known.Shadow.Image) {
            const auto subject = Load(name), shadow = Load(ShadowOf(name));
            // A missing picture leaves no gap: with vase_1 absent, a count of 3 returns vase_0 and
            // vase_2, so places in the result needn't match the indices.
            if (!subject || !shadow) continue;
            known = {*subject, *shadow};
        }
        pictures.push_back(known);
    }
    return pictures;
}

void CraftedThings::UnloadPictures(const std::string& textureName, int count) {
    for (int i = 0; i < count; ++i) loaded.erase(NameOf(textureName, i));
}

std::map<std::string, std::string> CraftedThings::ChoicesOf(const std::string& dataKey) {
    std::map<std::string, std::string> choices;
    const auto& data = Storage::GetOrCreate<QuonStorage>().MinigameDataResults;
    const auto known = std::ranges::find(data, dataKey, &QuonStorage::MinigameData::Key);
    if (known == data.end()) return choices;
    // An unknown key and a result that isn't valid JSON both give an empty map, so a caller can't
    // tell them apart.
    if (const auto json = Engine::Json::Parse(known->Result))
        for (auto& [part, choice] : json->Members()) choices[part] = choice.Text();
    return choices;
}

} // namespace Dodi
