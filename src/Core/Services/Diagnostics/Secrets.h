#pragma once

#include <string>

namespace Core {

/// The text without what opens a door or tells where the player lives: what follows words like "password" and "token",
/// logins and questions in web addresses, and the name of his home folder.
std::string WithoutSecrets(std::string text);

}  // namespace Core
