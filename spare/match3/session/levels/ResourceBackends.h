#pragma once

#include "match3/session/levels/FileBasedRepositoryBackend.h"

#include <map>

/// For hosts that ship their levels as plain resources. A chain is a folder of them, and the resource "chains" beside
/// it names all chains, one a line. This game has its levels in a store that can be updated.
namespace Puzzle::Match3 {

/// Takes everything, and keeps nothing.
class StubRepositoryBackend final : public IRepositoryBackend {
public:
    bool IsEditable() const override { return true; }
    std::vector<std::string> GetChainsList() override { return {}; }
    std::vector<std::string> GetItemNamesList(const std::string&) override { return {}; }
    std::optional<Bytes> ReadData(const std::string&, const std::string&) override;
    bool WriteData(const std::string&, const std::string&, std::span<const std::uint8_t>) override { return true; }
    void RemoveData(const std::string&, const std::string&) override {}
    void CreateChain(const std::string&) override {}
};

/// The resources as they are. Items have the names of their files without the extension, and can be read once their
/// chain was listed.
class ResourceBasedRepositoryBackend final : public IRepositoryBackend {
public:
    static constexpr std::string_view ChainConfigFileName = "chains";

    /// A folder of the content.
    explicit ResourceBasedRepositoryBackend(std::string rootPath) : rootPath(std::move(rootPath)) {}

    /// Throws when nobody says which there are.
    std::vector<std::string> GetChainsList() override;
    std::vector<std::string> GetItemNamesList(const std::string& chainName) override;
    std::optional<Bytes> ReadData(const std::string& chainName, const std::string& itemName) override;

private:
    const std::string rootPath;
    std::map<std::string, std::map<std::string, std::string>> assets; // the files of each chain that was listed
};

/// A folder, and the resources for all that it lacks. What is written lasts as long as this.
class PackageBasedLevelRepository final : public IRepositoryBackend {
public:
    PackageBasedLevelRepository(const std::string& rootPath, std::string resourcesRootPath, bool isEditable)
        : files(rootPath, isEditable), resources(std::move(resourcesRootPath)), isEditable(isEditable) {}

    std::vector<std::string> GetChainsList() override;
    std::vector<std::string> GetItemNamesList(const std::string& chainName) override;
    std::optional<Bytes> ReadData(const std::string& chainName, const std::string& itemName) override;
    bool WriteData(const std::string& chainName, const std::string& itemName,
                   std::span<const std::uint8_t> data) override;

private:
    FileBasedRepositoryBackend files;
    ResourceBasedRepositoryBackend resources;
    std::map<std::string, Bytes> cache;
    const bool isEditable;
};

/// A folder "M3Levels" that begins as a copy of the resources.
class ResourceCacheBasedRepositoryBackend final : public IRepositoryBackend {
public:
    /// Without `overrideOnStart` only what is missing there is copied.
    ResourceCacheBasedRepositoryBackend(const std::string& rootResourcesPath, const std::string& cachePath,
                                        bool isEditable, bool overrideOnStart);

    bool IsEditable() const override { return files->IsEditable(); }
    std::vector<std::string> GetChainsList() override { return files->GetChainsList(); }
    std::vector<std::string> GetItemNamesList(const std::string& chainName) override {
        return files->GetItemNamesList(chainName);
    }
    std::optional<Bytes> ReadData(const std::string& chainName, const std::string& itemName) override {
        return files->ReadData(chainName, itemName);
    }
    bool WriteData(const std::string& chainName, const std::string& itemName,
                   std::span<const std::uint8_t> data) override {
        return files->WriteData(chainName, itemName, data);
    }
    void RemoveData(const std::string& chainName, const std::string& itemName) override {
        files->RemoveData(chainName, itemName);
    }
    void CreateChain(const std::string& chainName) override { files->CreateChain(chainName); }

private:
    std::unique_ptr<FileBasedRepositoryBackend> files;
};

} // namespace Puzzle::Match3
