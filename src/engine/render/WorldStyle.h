#pragma once
#include "engine/animation/Clip.h"
#include "engine/render/Rig.h"
#include "engine/render/Shapes.h"
#include <map>

/// The words in which figures and scenes are written: colours, forms, clips and the rig. Who reads them anew has no figures left.
class WorldStyle {
public:
    /// What templates are built with, filled when the content is loaded.
    static WorldStyle& Current();

    /// The text of styles.xml, of which only colours and clips count here, of forms.xml or of rig.xml.
    void Read(std::string_view path, std::string_view text);

    const Form* FindForm(std::string_view name) const;
    /// "#F80", "brass" or "brass/40", see-through. False for anything else.
    bool FindColor(std::string_view text, Color& color) const;
    const Clip& ClipOf(std::string_view name, const Element& where) const;
    const Rig& Skeleton() const { return _rig; }
    /// Changes with the colours and forms that the element and those in it name, and with the rig if a figure is among them.
    uint64_t VersionFor(const Element& element) const;

private:
    void ReadColors(const Element& colors);
    void ReadForms(const Element& forms);
    void NoteVersions(const Element& forms);

    std::map<std::string, Color, std::less<>> _colors;
    std::map<std::string, Form, std::less<>> _forms;
    std::map<std::string, Clip, std::less<>> _clips;
    Rig _rig;
    std::map<std::string, uint64_t, std::less<>> _colorVersions, _formVersions;
    uint64_t _rigVersion = 0;
};

/// The root of a file that is no template. Throws a TemplateError.
Element ReadPlainXml(std::string_view path, std::string_view text);

/// The same for the same text on every machine.
uint64_t HashOf(std::string_view text, uint64_t seed);
/// Of an element with all that lies in it.
uint64_t HashOf(const Element& element, uint64_t seed);
