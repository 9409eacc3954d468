#pragma once

#include <ranges>
#include <string>
#include <type_traits>
#include <utility>

#include "Core/Basics/Json/Polymorph.h"
#include "Core/Basics/Time/StoredTimes.h"

namespace Core {

/// The base class of all saved records. Fields are only changed through `Set`, so that the profile knows when to save.
/// Members that were saved by a newer version and are unknown to this one are preserved.
///
///     class LevelsRecord final : public ProfileRecord {
///         DESCRIBED(LevelsRecord)  // is.A<ProfileRecord>(); is.Marked(Polymorph{}); is.Stored...
///     public:
///         int CurrentLevel() const { return _currentLevel; }
///         void SetCurrentLevel(int level) { Set(_currentLevel, level); }
///     private:
///         int _currentLevel = 1;
///     };
class ProfileRecord : public Object {
    DESCRIBED(ProfileRecord)
public:
    ProfileRecord() { SetDirty(); }

    /// Whether any record has changed since the last save. All records share one flag.
    static bool Dirty() { return Current<Flag>().IsDirty; }
    static void SetDirty() { Current<Flag>().IsDirty = true; }  ///< needed after changes within lists and maps
    static void Reset() { Current<Flag>().IsDirty = false; }

protected:
    /// Changes a field. Returns false if it had this value already; lists and maps always count as changed.
    template<class T> static bool Set(T& field, std::type_identity_t<T> value) {
        if (IsSame(field, value)) return false;
        field = std::move(value);
        SetDirty();
        return true;
    }

private:
    template<class T> static bool IsSame(const T& a, const T& b) {
        if constexpr (std::ranges::range<T> && !std::is_same_v<T, std::string>)
            return false;
        else if constexpr (std::is_floating_point_v<T>)
            return a == b || (a != a && b != b);
        else
            return a == b;
    }

    struct Flag {
        bool IsDirty = false;
    };
    JsonTree _unknown = JsonTree::object();
};

}  // namespace Core
