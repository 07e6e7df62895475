#pragma once

#include "match3/session/levels/FileBasedRepositoryBackend.h"

#include <map>

// Storages for levels that a host ships as plain files. Each level chain is a folder, and the file "chains" beside
// these folders lists their names, one per line. The game has its levels in a store that can be updated.
namespace Puzzle::Match3 {

/// Storage without levels. Accepts all changes, and keeps none. ReadData() always throws.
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

/// Reads levels from files of the content. Items are named after their files, without the extension. They can be read
/// after GetItemNamesList() was called for their chain.
class ResourceBasedRepositoryBackend final : public IRepositoryBackend {
public:
    static constexpr std::string_view ChainConfigFileName = "chains";

    /// `rootPath` is a folder of the content.
    explicit ResourceBasedRepositoryBackend(std::string rootPath) : rootPath(std::move(rootPath)) {}

    /// Throws if the file "chains" is missing.
    std::vector<std::string> GetChainsList() override;
    std::vector<std::string> GetItemNamesList(const std::string& chainName) override;
    std::optional<Bytes> ReadData(const std::string& chainName, const std::string& itemName) override;

private:
    const std::string rootPath;
    std::map<std::string, std::map<std::string, std::string>> assets; // chain -> item -> path, for listed chains
};

/// Reads the levels of a chain from a folder or, if the folder has none of them, from the content. Changes are kept in
/// memory only. If `isEditable` is false, WriteData() reports success, too, but the change is never read.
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

/// Copies the levels of the content into a folder "M3Levels", and reads and writes them there.
class ResourceCacheBasedRepositoryBackend final : public IRepositoryBackend {
public:
    /// With `overrideOnStart` all levels are copied, else only those that are missing in the folder.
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
