// What the message bar above a document says of its review by e-mail, its approval, or its being an offline copy.
#pragma once

void CHVStatusInit();
