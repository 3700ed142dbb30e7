/*
 * Builds scene objects from parsed records in two passes. Create makes an object with its
 * components and children and notes a Filling for each component and object; after that, Fill
 * writes the values in the order of the notes. BuildCopy does both at once for a template, while
 * BuildScene pauses between slices and yields its progress. Prepare runs beforehand and loads what
 * the records need. The notes are never cleared, so a builder serves for one build.
 */
using System.Collections;
using System.Numerics;

namespace Corvane.Engine.Content;

/// <summary>Builds the objects that records describe. First all of them stand, then their fields are filled, so that paths find everybody.</summary>
internal sealed class ObjectBuilder(World world, AssetStore assets, Scene scene)
{
    /// <summary>So many objects or components are made before the builder lets others go on.</summary>
    private const int SliceLength = 16;

    /// <summary>
    /// The order decides who wins. A template's notes come before those of the record that uses it,
    /// and components and children before their object's own values. So a range of 5 in the
    /// template and "set" with 8 in the record end as 8.
    /// </summary>
    private readonly List<Filling> _fillings = [];
    /// <summary>
    /// The templates being built right now, from the outermost inwards; one that turns up again
    /// contains itself.
    /// </summary>
    private readonly Stack<Template> _open = [];
    /// <summary>
    /// The first object made, which in a copy is its outermost one.
    /// </summary>
    private SceneObject? _copy;
    private bool _isCopy;

    /// <summary>
    /// Without a component, the record's own values such as "name" and "at" are meant.
    /// </summary>
    private readonly record struct Filling(SceneObject Thing, Component? Component, ContentValue Record, SceneObject? Top);

    /// <summary>Whether the copied template is authored as active.</summary>
    public bool IsCopyActive { get; private set; } = true;

    public IEnumerable<(Component Component, ContentValue Record)> BuiltComponents =>
        _fillings.Where(filling => filling.Component != null).Select(filling => (filling.Component!, filling.Record));

    /// <summary>Builds a copy that is still switched off, so that nobody wakes in half an object.</summary>
    public SceneObject BuildCopy(Template template, Transform? parent)
    {
        // Set before Create, because CreateEmpty goes by it to leave the first object switched
        // off.
        _isCopy = true;
        _open.Push(template);
        SceneObject built = Create(template.Record, parent, null, true);
        foreach (Filling filling in _fillings)
        {
            Fill(filling);
        }

        return built;
    }

    public IEnumerator BuildScene(IReadOnlyList<ContentValue> records)
    {
        for (int i = 0; i < records.Count; i++)
        {
            Create(records[i], null, null, false);
            // Pauses after the 16th, 32nd and so on. A record counts as one here, however many
            // children it has. Creation fills the first half of the progress: with 40 records the
            // first pause yields 0.5 * 15 / 40, about 0.19.
            if (i % SliceLength == SliceLength - 1)
            {
                yield return 0.5f * i / records.Count;
            }
        }

        // Starts only when every object stands, since a path may lead to one that was made last.
        // With 100 notes the first pause yields 0.5 + 0.5 * 15 / 100 = 0.575.
        for (int i = 0; i < _fillings.Count; i++)
        {
            Fill(_fillings[i]);
            if (i % SliceLength == SliceLength - 1)
            {
                yield return 0.5f + 0.5f * i / _fillings.Count;
            }
        }
    }

    /// <summary>Loads what the records refer to, so that building needs no file. Runs on any thread.</summary>
    public static void Prepare(AssetStore assets, ContentValue record, HashSet<Template> prepared)
    {
        // A missing template is passed over here; FindTemplate tells of it when building. Add is
        // false for a template already walked, which also ends the recursion where one contains
        // itself.
        if (record.TextOf("from") is { } from && assets.Has(typeof(Template), from)
            && assets.Load(typeof(Template), from) is Template template && prepared.Add(template))
        {
            Prepare(assets, template.Record, prepared);
        }

        // Problems are dropped, because the same fields are read again by Fill, which goes through
        // the store's own reader.
        var quiet = new ValueReader(assets, static _ => { });
        foreach (ContentValue component in record["components"]?.Items ?? [])
        {
            if (assets.Classes.Find(component.TextOf("is") ?? "", typeof(Component), out _) is not { } type)
            {
                continue;
            }

            AuthoredFields fields = AuthoredFields.Of(type);
            for (int i = 0; i < component.Names.Count; i++)
            {
                if (fields.Find(component.Names[i]) is { } field)
                {
                    // The value read is thrown away; what counts is that its assets are loaded by
                    // then.
                    quiet.TryRead(field.Type, component.Items[i], field, new ReadScope { IsAhead = true }, out _);
                }
            }
        }

        foreach (ContentValue child in record["children"]?.Items ?? [])
        {
            Prepare(assets, child, prepared);
        }
    }

    /// <param name="top">The object that paths of this record's file begin at; nothing in a scene.</param>
    /// <param name="isTop">Whether this record is the outermost one of a template.</param>
    private SceneObject Create(ContentValue record, Transform? parent, SceneObject? top, bool isTop)
    {
        SceneObject thing;
        if (record["from"] is { } from)
        {
            Template? template = FindTemplate(from);
            if (template != null && !_open.Contains(template))
            {
                _open.Push(template);
                // The inner template gets no top from here and becomes its own, so paths in its
                // file begin at its own outermost object.
                thing = Create(template.Record, parent, null, true);
                _open.Pop();
            }
            else
            {
                if (template != null)
                {
                    assets.Tell(from.Problem($"'{from.Text}' contains itself"));
                }

                // After a missing or circular template the object is still made, so that its
                // components and children have a place.
                thing = CreateEmpty(record, parent);
            }
        }
        else
        {
            thing = CreateEmpty(record, parent);
        }

        // Must precede the components and children, which note this top for their paths.
        if (isTop)
        {
            top = thing;
        }

        // Names stand before any field is filled, because paths go by them.
        thing.Name = record.TextOf("name") ?? thing.Name;

        foreach (ContentValue component in record["components"]?.Items ?? [])
        {
            AddComponent(thing, component, top);
        }

        foreach (ContentValue child in record["children"]?.Items ?? [])
        {
            // Children share the top of this record, because they stand in the same file.
            Create(child, thing.Transform, top, false);
        }

        // Noted last, so that "set" finds the fields below already filled and overrides them.
        _fillings.Add(new Filling(thing, null, record, top));
        return thing;
    }

    private Template? FindTemplate(ContentValue from)
    {
        if (assets.Has(typeof(Template), from.Text))
        {
            return (Template?)assets.Load(typeof(Template), from.Text);
        }

        assets.Tell(from.Problem(assets.WhyMissing(typeof(Template), from.Text)));
        return null;
    }

    private SceneObject CreateEmpty(ContentValue record, Transform? parent)
    {
        Transform? transform = null;
        // A name listed in Places chooses the class of the transform, which has to be known when
        // the object is created. With several such names the last one counts; with none, null is
        // handed on.
        foreach (string name in record.Names)
        {
            if (assets.Classes.Places.TryGetValue(name, out Type? type))
            {
                transform = (Transform)Activator.CreateInstance(type)!;
            }
        }

        // False only for the first object of a copy, so the whole copy stays off until the caller
        // switches it on. The line below must come after this one, or that first object would not
        // be told apart.
        SceneObject thing = world.Create("Object", parent, scene, !_isCopy || _copy != null, transform);
        _copy ??= thing;
        return thing;
    }

    private void AddComponent(SceneObject thing, ContentValue record, SceneObject? top)
    {
        if (record["is"] is not { } named)
        {
            assets.Tell(record.Problem("a component says with \"is\" which class it is"));
        }
        else if (assets.Classes.Find(named.Text, typeof(Component), out string? problem) is not { } type)
        {
            assets.Tell(named.Problem(problem!));
        }
        else
        {
            try
            {
                // Added now but filled later, so that other fields can already refer to it.
                _fillings.Add(new Filling(thing, thing.Add(type), record, top));
            }
            catch (Exception failure) when (failure is MissingMethodException or System.Reflection.TargetInvocationException)
            {
                // A class without a fitting constructor, or whose constructor throws, costs just
                // this component; the object is built without it.
                assets.Tell(named.Problem($"{type.Name} can't be made: {(failure.InnerException ?? failure).Message}"));
            }
        }
    }

    private void Fill(Filling filling)
    {
        var scope = new ReadScope(filling.Thing, filling.Top, scene);
        if (filling.Component != null)
        {
            assets.Reader.Fill(filling.Component, filling.Record, scope);
            return;
        }

        // Goes by the order of the file, so where "set" and a direct name touch the same value,
        // the later one stays.
        for (int i = 0; i < filling.Record.Names.Count; i++)
        {
            string name = filling.Record.Names[i];
            ContentValue value = filling.Record.Items[i];
            if (name == "set")
            {
                for (int j = 0; j < value.Names.Count; j++)
                {
                    Override(filling.Thing, value.Names[j], value.Items[j], scope);
                }
            }
            else if (name is not ("components" or "children" or "from" or "key" or "formerly"))
            {
                SetOwn(filling.Thing, name, value, scope);
            }
        }
    }

    /// <summary>"Arm/Lamp.Light.range" is a field of a component on an object below, "Lamp.active" one of the object's own values.</summary>
    private void Override(SceneObject thing, string name, ContentValue value, ReadScope scope)
    {
        // Traced for "Arm/Lamp.Light.range": no component is called "Arm/Lamp", so the path is
        // followed, next is 1, Light is found and next is 2, the last part. For "Light.range" with
        // a Light on the thing itself, next goes from 0 to 1. In "Lamp.active" no class follows
        // the path, so next stays 1 and the object's own value is set.
        string[] parts = name.Split('.');
        SceneObject? target = thing;
        int next = 0;
        // A component of the thing itself goes before an object below that has the same name.
        Component? component = parts.Length > 1 ? OfClass(target, parts[0]) : null;
        if (component == null && parts.Length > 1)
        {
            // The thing stands in as top here, so the path begins at it and not at the top of the
            // record's file.
            if (!assets.Reader.TryFollow(parts[0], value, new ReadScope(thing, thing, scene), out target))
            {
                return;
            }

            next = 1;
            component = parts.Length > 2 ? OfClass(target!, parts[1]) : null;
        }

        if (component != null)
        {
            next++;
        }

        // Exactly one part must remain, the field. "Lamp.Nope.range" leaves two, because no
        // component Nope was found, and is reported.
        if (next != parts.Length - 1)
        {
            assets.Tell(value.Problem($"'{name}' leads to no field; write \"Object/Below.Class.field\""));
        }
        else if (component != null)
        {
            // Only the owner changes; the top stays, so paths inside the value still begin where
            // the overriding record's file does.
            assets.Reader.SetField(component, AuthoredFields.Of(component.GetType()), parts[next], value, scope with { Own = target });
        }
        else
        {
            SetOwn(target!, parts[next], value, scope with { Own = target });
        }
    }

    private void SetOwn(SceneObject thing, string name, ContentValue value, in ReadScope scope)
    {
        switch (name)
        {
            case "name":
                thing.Name = value.Text;
                break;
            case "tag":
                thing.Tag = value.Text;
                break;
            case "layer":
                if (assets.Reader.TryLayer(value, out int layer))
                {
                    thing.Layer = layer;
                }

                break;
            case "active":
                // Switching on the outermost object here would wake it half filled. The wish is
                // kept in IsCopyActive for the caller to read after BuildCopy; the last record to
                // state it wins.
                if (_isCopy && thing == _copy)
                {
                    IsCopyActive = value.IsTrue;
                }
                else
                {
                    thing.AuthorActive(value.IsTrue);
                }

                break;
            case "at":
                if (assets.Reader.TryNumbers(value, 3, 3, out float[] at))
                {
                    thing.Transform.LocalPosition = new Vector3(at[0], at[1], at[2]);
                }

                break;
            case "turn":
                if (value.Kind == ContentKind.Number)
                {
                    thing.Transform.LocalRotation = Maths.Turn((float)value.Number);
                }
                else if (assets.Reader.TryNumbers(value, 3, 3, out float[] turn))
                {
                    // The first two numbers change places for Maths.Turn: [10, 90, 0] becomes
                    // Turn(90, 10, 0).
                    thing.Transform.LocalRotation = Maths.Turn(turn[1], turn[0], turn[2]);
                }

                break;
            case "scale":
                // One number scales all three axes alike: 2 means (2, 2, 2).
                if (value.Kind == ContentKind.Number)
                {
                    thing.Transform.LocalScale = new Vector3((float)value.Number);
                }
                else if (assets.Reader.TryNumbers(value, 3, 3, out float[] scale))
                {
                    thing.Transform.LocalScale = new Vector3(scale[0], scale[1], scale[2]);
                }

                break;
            // The type test matters when the object came from a template, whose record chose the
            // transform. A section for another class fails it and is reported below.
            case var _ when assets.Classes.Places.TryGetValue(name, out Type? type) && type.IsInstanceOfType(thing.Transform):
                assets.Reader.Fill(thing.Transform, value, scope);
                break;
            default:
                assets.Tell(value.Problem($"an object has no '{name}'" + Suggestion.For(name,
                    ["name", "tag", "layer", "active", "at", "turn", "scale", "components", "children", "from", "set", .. assets.Classes.Places.Keys])));
                break;
        }
    }

    /// <summary>
    /// Compares the exact class name, so a base class does not match; of several equal components
    /// the first is taken.
    /// </summary>
    private static Component? OfClass(SceneObject thing, string name) => thing.Components.FirstOrDefault(c => c.GetType().Name == name);
}
