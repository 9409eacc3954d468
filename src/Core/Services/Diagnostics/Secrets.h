#pragma once

#include <string>

namespace Core {

/// Hides credentials and personal data in a text: values after words such as "password" and "token", logins and queries
/// in web addresses, and the path of the home folder.
std::string WithoutSecrets(std::string text);

}  // namespace Core
