// Asked by the leak sanitizer, in a build that has it. Fontconfig keeps what it has read, and so does JACK when OpenAL
// has tried it; the graphics driver is unloaded before its memory is looked at.
extern "C" const char* __lsan_default_suppressions() {
    return "leak:libfontconfig\nleak:libjack\nleak:<unknown module>\n";
}
