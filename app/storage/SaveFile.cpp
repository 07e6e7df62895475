#include "app/storage/SaveFile.h"

#include "app/configs/Environment.h"
#include "engine/app/Log.h"
#include "engine/content/JsonFields.h"
#include "engine/files/Files.h"
#include "sdk/security/SignedData.h"

#include <filesystem>

namespace Dodi {

using Engine::FileResult;
namespace Files = Engine::Files;

static const std::string Damaged = ".damaged", Replaced = ".replaced";

SaveFile::SaveFile(std::string newPath, std::string keyString)
    : path(std::move(newPath)), backup(std::filesystem::path(path).replace_extension(".bak")),
      keyString(std::move(keyString)) {}

std::string SaveFile::Read(const std::string& filePath) const {
    const auto text = Files::Read(filePath);
    SignedData envelope;
    if (!text) return "";
    if (const auto read = Engine::FromJsonText(*text, envelope); !read) {
        Engine::Log::Error(read.GetError().Within(filePath).ToText());
        return "";
    }
    // Developers may edit their saves by hand. Such a save has no valid signature, and only has to be readable.
    const bool isUnprotected = Environment::Settings().environmentType == EnvironmentType::Dev;
    const bool isIntact = (isUnprotected && Engine::Json::Parse(envelope.Data())) || envelope.IsValid(keyString);
    return isIntact || envelope.IsValidWithOldKey(keyString) ? envelope.Data() : "";
}

std::string SaveFile::Load(const std::function<bool(const std::string&)>& isUsable) {
    const auto read = [&](const std::string& filePath) {
        std::string text = Read(filePath);
        return !text.empty() && isUsable && !isUsable(text) ? "" : text;
    };
    std::string text = read(path);
    isValid = !text.empty();
    if (!isValid) text = read(backup);
    if (!text.empty()) return text;
    Engine::Log::Message("PlayerSave.Data: Save isn't valid'");
    for (const std::string& file : {path, backup}) { // support may still be able to recover something
        if (!Files::Exists(file)) continue;
        if (Files::Copy(file, file + Damaged) == FileResult::Done)
            Engine::Log::Error("The save " + file + " is damaged; a copy is kept as " + file + Damaged);
        else
            Files::SetAside(file); // it may not be read, or the disk has no room for a copy
    }
    return "";
}

bool SaveFile::Save(const std::string& text, bool flushFolder) {
    // An invalid file must not replace a good backup.
    const FileResult result =
        Files::Write(path, Engine::ToJson(SignedData(text, keyString)).ToText(), isValid ? backup : "", flushFolder);
    if (result != FileResult::Done) Engine::Log::Error("Can't write " + path);
    isValid |= result == FileResult::Done;
    return result == FileResult::Done;
}

void SaveFile::KeepReplaced() const {
    if (isValid) Files::Copy(path, path + Replaced);
}

void SaveFile::Delete() {
    const std::string folder = path.substr(0, path.rfind('/') + 1);
    for (const std::string& name : Files::List(folder)) {
        const std::string file = folder + name;
        if (file.starts_with(path) || file.starts_with(backup)) Files::Delete(file); // also copies, such as ".damaged"
    }
    isValid = false;
}

} // namespace Dodi
