#pragma once

#include "base/Find.h"
#include "base/Random.h"
#include "engine/app/Application.h"
#include "sdk/log/CustomDebug.h"

#include <optional>
#include <type_traits>
#include <vector>

// Helper functions for lists.
namespace Modules::General::HelperClasses {

class ArrayExtension {
    template <class T, class With>
    static constexpr bool canMake =
        std::is_convertible_v<With, T> || std::is_invocable_r_v<T, With> || std::is_invocable_r_v<T, With, int>;

public:
    /// Returns a random integer from the first argument up to, but without, the second.
    using RandomFactory = std::function<int(int, int)>;

    // These return a default value if the list is empty.

    template <class T>
    static T FirstObject(const std::vector<T>& list) {
        return list.empty() ? T() : list.front();
    }
    template <class T>
    static T LastObject(const std::vector<T>& list) {
        return list.empty() ? T() : list.back();
    }
    template <class T>
    static T RandomObject(const std::vector<T>& list, const RandomFactory& randomFactory = DefaultRandomFactory()) {
        return list.empty() ? T() : list[static_cast<std::size_t>(randomFactory(0, CountOf(list)))];
    }
    /// Returns different elements in random order; at least one, unless the list is empty.
    template <class T>
    static std::vector<T> RandomObjects(std::vector<T> list, int elementsCount) {
        return Engine::App().random.Pick(std::move(list), static_cast<std::size_t>(std::max(elementsCount, 1)));
    }
    template <class T>
    static void Shuffle(std::vector<T>& list, const RandomFactory& randomFactory = DefaultRandomFactory()) {
        for (int count = CountOf(list); count > 1; --count)
            std::swap(list[static_cast<std::size_t>(randomFactory(0, count))],
                      list[static_cast<std::size_t>(count - 1)]);
    }

    /// Adds the element if the list does not contain it. Returns whether it was added.
    template <class T>
    static bool AddExclusive(std::vector<T>& list, const T& element) {
        return InsertExclusive(list, CountOf(list), element);
    }
    template <class T>
    static void AddRangeExclusive(std::vector<T>& list, const std::vector<T>& elements) {
        for (const T& element : elements) AddExclusive(list, element);
    }
    /// Like AddExclusive(), but inserts at `index`, which is clamped to the list.
    template <class T>
    static bool InsertExclusive(std::vector<T>& list, int index, const T& element) {
        if (Base::Contains(list, element)) return false;
        list.insert(list.begin() + std::clamp(index, 0, CountOf(list)), element);
        return true;
    }
    /// Returns the list without the element at `index`; unchanged if there is none.
    template <class T>
    static std::vector<T> RemoveAt(std::vector<T> source, int index) {
        if (index >= 0 && index < CountOf(source)) source.erase(source.begin() + index);
        return source;
    }

    /// Returns the elements that only the first list has, then those that only the second has.
    template <class T>
    static std::vector<T> Diff(const std::vector<T>& array1, const std::vector<T>& array2) {
        std::vector<T> different;
        const auto add = [&](const std::vector<T>& from, const std::vector<T>& other) {
            std::ranges::copy_if(from, std::back_inserter(different),
                                 [&](const T& element) { return !Base::Contains(other, element); });
        };
        add(array1, array2);
        add(array2, array1);
        return different;
    }
    // For references to scene objects. ArrayEqual() accepts anything in place of a destroyed object of `array1`.
    // ArrayContains() never finds a destroyed object.
    template <class T>
    static bool ArrayEqual(const std::vector<Engine::Ref<T>>& array1, const std::vector<Engine::Ref<T>>& array2) {
        return std::ranges::equal(array1, array2, [](auto& one, auto& other) { return !one || one == other; });
    }
    template <class T>
    static bool ArrayContains(const std::vector<Engine::Ref<T>>& array, const Engine::Ref<T>& value) {
        return value && Base::Contains(array, value);
    }

    /// Replaces the list by new elements if its length is different or, with `ensureAtLeast`, if it is too short.
    template <class T>
    static std::vector<T>& EnsureLength(std::vector<T>& array, int desiredLength, bool ensureAtLeast = false) {
        const int length = CountOf(array);
        if (length < desiredLength || (length > desiredLength && !ensureAtLeast))
            array = std::vector<T>(static_cast<std::size_t>(desiredLength));
        return array;
    }
    /// Sets all elements to a value, or to the results of a function that takes nothing or the index.
    template <class T, class With>
    static std::vector<T>& FillWith(std::vector<T>& array, const With& with) {
        for (int i = 0; i < CountOf(array); ++i) array[static_cast<std::size_t>(i)] = ValueFrom<T>(with, i);
        return array;
    }
    /// Fills a table `array[i][j]` with a value, or with the results of a function that takes nothing or i and j. The
    /// outer loop runs over j. If `with` makes whole rows, the function above is used.
    template <class T, class With>
    requires(!canMake<std::vector<T>, With>) static std::vector<std::vector<T>>& FillWith(
        std::vector<std::vector<T>>& array, const With& with) {
        const std::size_t width = array.empty() ? 0 : array.front().size();
        for (std::size_t j = 0; j < width; ++j)
            for (std::size_t i = 0; i < array.size(); ++i)
                array[i][j] = ValueFrom<T>(with, static_cast<int>(i), static_cast<int>(j));
        return array;
    }
    template <class T, class With>
    static std::vector<T>& InitWith(std::vector<T>& list, const With& with, int count) {
        list.clear();
        for (int i = 0; i < count; ++i) list.push_back(ValueFrom<T>(with, i));
        return list;
    }
    /// Calls `breakFunc` for each element until it returns true.
    template <class List, class Break>
    static void ForEach(const List& list, const Break& breakFunc) {
        if constexpr (requires { breakFunc == nullptr; })
            if (breakFunc == nullptr) return;
        (void)std::ranges::any_of(list, breakFunc);
    }

private:
    template <class T>
    static int CountOf(const std::vector<T>& list) {
        return static_cast<int>(list.size());
    }
    static RandomFactory DefaultRandomFactory() {
        return [](int from, int end) { return Engine::App().random.Integer(from, end); };
    }
    template <class T, class With, class... Index>
    static T ValueFrom(const With& with, Index... index) {
        if constexpr (std::is_invocable_v<With, Index...>)
            return with(index...);
        else if constexpr (std::is_invocable_v<With>)
            return with();
        else
            return with;
    }
};

class ArrayHelper {
public:
    template <class T>
    static T& AddArrayElement(std::vector<T>& array, T elToAdd = {}) {
        return array.emplace_back(std::move(elToAdd));
    }
    template <class T>
    static void DeleteArrayElement(std::vector<T>& array, int index) {
        if (index >= 0 && index < std::ssize(array))
            array.erase(array.begin() + index);
        else
            CustomDebug::LogWarning("invalid index in DeleteArrayElement: " + std::to_string(index));
    }
};

class CollectionExtensions {
public:
    /// Returns the index of the first element that fits. If none does, returns the last index; -1 for an empty
    /// collection.
    template <class Collection, class Predicate>
    static int IndexOf(const Collection& collection, const Predicate& predicate) {
        int index = -1;
        for (const auto& element : collection) {
            ++index;
            if (predicate(element)) break;
        }
        return index;
    }
};

class ListExtensions {
public:
    /// Removes and returns the first element. Throws if the list is empty.
    template <class T>
    static T Dequeue(std::vector<T>& list) {
        T first = std::move(list.at(0));
        list.erase(list.begin());
        return first;
    }
};

class HashSetExtensions {
public:
    /// Returns the element at `index` in the order of the set, or a default value if there is none.
    template <class Set>
    static typename Set::value_type ItemAtIndexLinear(const Set& set, int index) {
        if (index < 0 || index >= std::ssize(set)) return {};
        return *std::next(set.begin(), index);
    }
};

} // namespace Modules::General::HelperClasses
