#pragma once

#include <string>
#include <type_traits>
#include <utility>

#include "Core/Json/Polymorph.h"

namespace Core {

/// The base of everything that is saved. Its fields change only through `Set`, so that the profile knows when to save.
class ProfileRecord : public Object {
    DESCRIBED(ProfileRecord)
public:
    ProfileRecord() { SetDirty(); }

    /// One flag for all records.
    static bool Dirty() { return Current<Flag>().isDirty; }
    static void SetDirty() { Current<Flag>().isDirty = true; }  ///< after changes within lists and maps
    static void Reset() { Current<Flag>().isDirty = false; }

protected:
    template<class T>
    static bool Set(T& field, std::type_identity_t<T> value) {
        if (field == value) return false;
        field = std::move(value);
        SetDirty();
        return true;
    }

private:
    struct Flag {
        bool isDirty = false;
    };
};

}  // namespace Core
