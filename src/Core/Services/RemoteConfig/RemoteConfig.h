#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "Core/Basics/Json/Clipboard.h"
#include "Engine/Assets/Assets.h"

namespace Core {

class RemoteConfigEvent {
public:
    /// There may be new values; whoever holds such settings fetches them.
    static constexpr std::string_view UPDATE = "RemoteConfigEvent.UPDATE";
};

/// Where values that replace the game's own come from. The game runs without one: inject it as `Optional`.
class IRemoteConfigRepository {
public:
    virtual ~IRemoteConfigRepository() = default;

    /// Null when there is none for the key, or something else.
    template<class T> std::shared_ptr<T> Get(const std::string& key) {
        return std::dynamic_pointer_cast<T>(Get(key, ClassOf<T>()));
    }
    virtual bool GetFlag(const std::string&) const { return false; }

protected:
    virtual std::shared_ptr<Object> Get(const std::string& key, const ClassInfo& info) = 0;
};

/// A configuration that is compared by its content.
class HashObject : public Object {
    DESCRIBED(HashObject)
public:
    /// The one that came with it, or that of its JSON.
    const std::string& Hash() const;

private:
    mutable std::string _hash;
};

/// A configuration that another one of its class can replace for this run. Its class is its own argument:
///     class BankConfig final : public RemoteConfig<BankConfig> { ... };
template<class T> class RemoteConfig : public HashObject {
    DESCRIBED_HERE(RemoteConfig) { is.template A<HashObject>(); }

public:
    /// What counts now. Hold it as long as you use it.
    std::shared_ptr<const T> Get() const {
        return _remote ? _remote : std::static_pointer_cast<const T>(this->shared_from_this());
    }

    /// Stages another one, or null for the own values, unless it is what counts already.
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

/// An asset with one such configuration. Its description names this base, and so inherits "Config".
template<class T> class RemoteConfigSettings : public DataAsset {
    DESCRIBED_HERE(RemoteConfigSettings) {
        is.template A<DataAsset>();
        is.template Stored<&RemoteConfigSettings::_config>("Config");
    }

public:
    static std::string Key() { return std::string(ShortName(TypeOf<T>())); }
    std::shared_ptr<const T> Config() const { return _config->Get(); }

    /// True when there is something to apply.
    bool Alter(std::shared_ptr<const T> config) {
        _config->Set(std::move(config));
        return _config->Pending();
    }
    void Apply() { _config->Apply(); }

    /// Takes what the repository has. True when something changed.
    bool Update(IRemoteConfigRepository* repository) {
        const bool isNew = Alter(repository ? repository->Get<T>(Key()) : nullptr);
        if (isNew) Apply();
        return isNew;
    }

    /// Puts the own values on the clipboard, as a beginning for remote ones.
    void SerializeSettings() const { SerializeToClipboard(_config, Key()); }

private:
    std::shared_ptr<T> _config = std::make_shared<T>();
};

}  // namespace Core
