/*
 * Finds pictures whose names don't occur in quoted texts, and deletes them. DeleteUnusedPictures
 * maps names to files, collects the texts of templates, configs and source files, and removes each
 * picture from the map that IsNamed recognizes. What remains is logged before it is deleted, and
 * counted.
 */
#include "tools/content/UnusedPictures.h"

#include "engine/app/Log.h"

#include <map>
#include <set>
#include <stdexcept>

namespace ContentBuild {

namespace {

// std::less<> lets the set be searched with a string_view, without a string for each part of a
// name.
std::set<std::string, std::less<>> TextSetOf(const Path& file) {
    const auto texts = TextsIn(file);
    return {texts.begin(), texts.end()};
}

bool IsNamed(std::string_view picture, const std::set<std::string, std::less<>>& texts) {
    // The parts of a drawing have numbers: "ui/Gardener 0".
    const std::string numbered = std::string(picture) + ' ';
    // Finds the first text from "ui/Gardener 0" on. If it starts with "ui/Gardener ", another
    // character must follow, so at() can't throw, and that character is a digit if it isn't above
    // '9'.
    const auto part = texts.lower_bound(numbered + '0');
    if (part != texts.end() && part->starts_with(numbered) && part->at(numbered.size()) <= '9') return true;
    // Code may build a name of two parts: "match3/" + "Soda".
    const std::size_t nameStart = picture.rfind('/') + 1;
    if (texts.contains(picture.substr(0, nameStart)) && texts.contains(picture.substr(nameStart))) return true;
    // Tries beginnings that reach at least one character past the first slash: for "ui/Gardener",
    // "ui/G" is enough but "ui/" isn't. Without a slash, npos + 2 wraps around to 1.
    for (std::size_t length = picture.find('/') + 2; length <= picture.size(); ++length)
        if (texts.contains(picture.substr(0, length))) return true;
    return false;
}

} // namespace

std::size_t DeleteUnusedPictures(const Path& content, const std::vector<std::string>& folders) {
    const Path art = content / "art";
    std::map<std::string, Path> pictures;
    for (const std::string& folder : folders)
        for (const Path& file : FilesBelow(art / folder)) {
            const std::string name = relative(file, art).replace_extension().generic_string();
            // Names have no extension, so "ui/A.png" and "ui/A.jpg" collide.
            if (!pictures.emplace(name, file).second) throw std::runtime_error("There are two pictures called " + name);
        }

    std::set<std::string, std::less<>> texts;
    for (const char* folder : {"templates", "configs"})
        for (const Path& file : FilesBelow(content / folder, ".json")) texts.merge(TextSetOf(file));
    // Searches the folders beside the content folder, and that one too. The path is made absolute
    // first, since a plain "content" has no parent path.
    for (const auto& entry : std::filesystem::directory_iterator(absolute(content).parent_path()))
        if (entry.is_directory() && entry.path().filename() != "build")
            for (const char* kind : {".cpp", ".h"})
                for (const Path& file : FilesBelow(entry.path(), kind)) texts.merge(TextSetOf(file));

    std::erase_if(pictures, [&](auto& picture) { return IsNamed(picture.first, texts); });
    std::string list;
    for (const auto& [name, file] : pictures) list += "\n" + file.string();
    if (!list.empty()) Engine::Log::Error("Deleted pictures that no template, config or source file names:" + list);
    for (const auto& [name, file] : pictures) remove(file);
    Engine::Log::Error("ssss"); // marks the end of the search in the log
    return pictures.size();
}

} // namespace ContentBuild
