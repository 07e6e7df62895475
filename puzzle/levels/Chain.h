#pragma once

#include <algorithm>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

namespace Puzzle {

/// Storage of chains of levels or replays: files, downloads or data shipped with the application. Backends are
/// read-only unless they override IsEditable(). Names may come from outside, so a backend that builds paths from them
/// must check them.
class IRepositoryBackend {
public:
    using Bytes = std::vector<std::uint8_t>;

    virtual ~IRepositoryBackend() = default;

    virtual bool IsEditable() const { return false; }
    virtual std::vector<std::string> GetChainsList() = 0;
    virtual std::vector<std::string> GetItemNamesList(const std::string& chainName) = 0;

    /// Returns nothing if there is no such item.
    virtual std::optional<Bytes> ReadData(const std::string& chainName, const std::string& itemName) = 0;

    /// Returns true if the item was stored.
    virtual bool WriteData(const std::string& /*chainName*/, const std::string& /*itemName*/,
                           std::span<const std::uint8_t> /*data*/) {
        FailToEdit();
    }
    virtual void RemoveData(const std::string& /*chainName*/, const std::string& /*itemName*/) { FailToEdit(); }
    virtual void CreateChain(const std::string& /*chainName*/) { FailToEdit(); }

protected:
    [[noreturn]] static void FailToEdit() { throw std::logic_error("Repository is not editable"); }
};

/// Named, ordered list of levels or replays. The names of its items are read from the backend when they are first
/// needed.
template <class Item>
class Chain {
public:
    Chain(std::string name, std::shared_ptr<IRepositoryBackend> backend)
        : backend(std::move(backend)), name(std::move(name)) {}
    virtual ~Chain() = default;

    const std::string& Name() const { return name; }

    const std::vector<Item>& Items() {
        if (!isListed) {
            isListed = true;
            for (auto& itemName : backend->GetItemNamesList(name)) items.push_back(CreateItem(itemName));
            SortItems(items);
        }
        return items;
    }

    /// Adds an item to this list only; the backend is not changed.
    void Add(Item item) {
        CheckIsEditable();
        Items();
        items.push_back(std::move(item));
    }

    /// Removes the item with this name from the list and from the backend. Does nothing if there is none.
    void Delete(const std::string& itemName) {
        CheckIsEditable();
        Items();
        const auto found =
            std::find_if(items.begin(), items.end(), [&](const Item& item) { return GetItemName(item) == itemName; });
        if (found == items.end()) return;
        backend->RemoveData(name, itemName);
        items.erase(found);
    }

    void Clear() {
        while (!Items().empty()) Delete(GetItemName(items.front()));
    }

    virtual std::string GetItemName(const Item& item) const = 0;

protected:
    virtual Item CreateItem(const std::string& itemName) = 0;
    virtual void SortItems(std::vector<Item>& /*listed*/) {}

    void CheckIsEditable() const {
        if (!backend->IsEditable()) throw std::logic_error("Repository is not editable");
    }

    const std::shared_ptr<IRepositoryBackend> backend;

private:
    const std::string name;
    std::vector<Item> items;
    bool isListed = false;
};

} // namespace Puzzle
