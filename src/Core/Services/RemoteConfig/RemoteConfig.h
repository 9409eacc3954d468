#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "Core/Basics/Json/Clipboard.h"
#include "Engine/Assets/Assets.h"

namespace Core {

class RemoteConfigEvent {
public:
    /// New values may be available. Services with remote settings should update them.
    static constexpr std::string_view UPDATE = "RemoteConfigEvent.UPDATE";
};

/// A source of configurations that replace the game's own. The game must work without it, so inject it as `Optional`.
class IRemoteConfigRepository {
public:
    virtual ~IRemoteConfigRepository() = default;

    /// Returns null if there is no configuration for the key, or if it has another class.
    template<class T> std::shared_ptr<T> Get(const std::string& key) {
        return std::dynamic_pointer_cast<T>(Get(key, ClassOf<T>()));
    }
    virtual bool GetFlag(const std::string&) const { return false; }

protected:
    virtual std::shared_ptr<Object> Get(const std::string& key, const ClassInfo& info) = 0;
};

/// A configuration that is compared by a hash of its content.
class HashObject : public Object {
    DESCRIBED(HashObject)
public:
    /// Returns the hash that was stored with the configuration, or computes it from the JSON.
    const std::string& Hash() const;

private:
    mutable std::string _hash;
};

/// A configuration that a remote one of the same class can replace for this run. Pass the class itself as the argument:
///     class BankConfig final : public RemoteConfig<BankConfig> { ... };
template<class T> class RemoteConfig : public HashObject {
    DESCRIBED_HERE(RemoteConfig) { is.template A<HashObject>(); }

public:
    /// Returns the configuration in use. Keep the pointer for as long as you use it.
    std::shared_ptr<const T> Get() const {
        return _remote ? _remote : std::static_pointer_cast<const T>(this->shared_from_this());
    }

    /// Stages a remote configuration, or null for the game's own one. Does nothing if it is in use already.
    void Set(std::shared_ptr<const T> update) {
        const bool isSame = _remote && update ? _remote->Hash() == update->Hash() : _remote == update;
        if (!isSame) _update = std::move(update);
    }
    bool Pending() const { return _update != _remote; }
    void Apply() { _remote = _update; }

private:
    std::shared_ptr<const T> _remote;
    std::shared_ptr<const T> _update;
};

/// An asset that contains such a configuration. The description of a subclass must name this class with `is.A`, which
/// also adds the stored member "Config".
template<class T> class RemoteConfigSettings : public DataAsset {
    DESCRIBED_HERE(RemoteConfigSettings) {
        is.template A<DataAsset>();
        is.template Stored<&RemoteConfigSettings::_config>("Config");
    }

public:
    static std::string Key() { return std::string(ShortName(TypeOf<T>())); }
    std::shared_ptr<const T> Config() const { return _config->Get(); }

    /// Stages a configuration. Returns true if there is something to apply.
    bool Alter(std::shared_ptr<const T> config) {
        _config->Set(std::move(config));
        return _config->Pending();
    }
    void Apply() { _config->Apply(); }

    /// Applies the repository's configuration, or the game's own one if there is none. Returns true if that changed it.
    bool Update(IRemoteConfigRepository* repository) {
        const bool isNew = Alter(repository ? repository->Get<T>(Key()) : nullptr);
        if (isNew) Apply();
        return isNew;
    }

    /// Copies the game's own values to the clipboard, as a starting point for a remote configuration.
    void SerializeSettings() const { SerializeToClipboard(_config, Key()); }

private:
    std::shared_ptr<T> _config = std::make_shared<T>();
};

}  // namespace Core
