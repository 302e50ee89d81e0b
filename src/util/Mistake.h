#pragma once

// For a declaration that stands only where a likely mistake would lead. The compiler then says `why`, at the line where
// it was made, and nothing of how the right one is built.
//
//     MISTAKE("write Weak<Label> title, and not Label* title") void Bind(Label* title);
#define MISTAKE(why) __attribute__((unavailable(why)))
