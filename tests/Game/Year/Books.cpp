/*
 * Stores the line count by which `Books` drops entries the profile lost.
 */
#include "Game/Year/Books.h"

namespace Game {

DESCRIBE(BooksRecord) {
    is.A<ProfileRecord>();
    is.Marked(Polymorph{});
    is.Stored<&BooksRecord::lines>("Lines");
}

}  // namespace Game
