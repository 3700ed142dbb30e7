/*
 * Reads parsed content values into objects by reflection, led by the type the receiving member
 * declares. Fill takes a record name by name and hands each value through SetField to TryRead,
 * which asks the scope's names, then a result kept on the value, then the plain types, and last
 * the shapes: lists, maps, records, calls and references. Shapes call TryRead again for what they
 * hold. What can't be read comes back as false, usually with a report, and Fill goes on with the
 * next name. References are followed through the scene, so the objects they name must stand by
 * then.
 */
using System.Collections;
using System.Globalization;
using System.Numerics;
using System.Reflection;

namespace Corvane.Engine.Content;

/// <summary>Turns values of content files into what the fields of the game's classes hold. The field's type decides how a value is read.</summary>
internal sealed class ValueReader(AssetStore assets, Action<ContentProblem> report)
{
    private const string WholeFolder = "/*";

    /// <summary>
    /// Open generic definitions, compared with that of the field's type. A List&lt;T&gt; is made
    /// for each of them, so a type belongs here only if List&lt;T&gt; can be assigned to it.
    /// </summary>
    private static readonly Type[] s_listTypes =
        [typeof(List<>), typeof(IReadOnlyList<>), typeof(IList<>), typeof(IEnumerable<>), typeof(IReadOnlyCollection<>), typeof(ICollection<>)];

    private static readonly Type[] s_mapTypes = [typeof(Dictionary<,>), typeof(IReadOnlyDictionary<,>), typeof(IDictionary<,>)];

    /// <summary>Told of every record once it is filled, with the object it became; components of scenes have their builder for that.</summary>
    public Action<object, ContentValue>? Filled { get; set; }

    /// <summary>Sets what a record names. Anything wrong is reported and leaves that field alone.</summary>
    public void Fill(object target, ContentValue record, in ReadScope scope, params ReadOnlySpan<string> except)
    {
        AuthoredFields fields = AuthoredFields.Of(target.GetType());
        for (int i = 0; i < record.Names.Count; i++)
        {
            string name = record.Names[i];
            // By now "is" has done its work in choosing the class, and the names in except were
            // dealt with by the caller, so neither is looked up as a field.
            if (name == "is" || except.Contains(name))
            {
                continue;
            }

            SetField(target, fields, name, record.Items[i], scope);
        }

        // This comes after the last field, so a listener sees the object as complete as the record
        // makes it; fields that failed still hold what they held before.
        if (target is not Component)
        {
            Filled?.Invoke(target, record);
        }
    }

    /// <summary>
    /// Sets one member by its name. An unknown name, a value that TryRead turns down and a setter
    /// that throws all end in a plain return, so one bad entry doesn't keep the others from being
    /// set.
    /// </summary>
    public void SetField(object target, AuthoredFields fields, string name, ContentValue value, in ReadScope scope)
    {
        if (fields.Find(name) is not { } field)
        {
            report(value.Problem($"{target.GetType().Name} has no field '{name}'" + Suggestion.For(name, fields.All.Select(f => f.Name))));
            return;
        }

        if (!TryRead(field.Type, value, field, scope, out object? result))
        {
            return;
        }

        try
        {
            field.Set(target, result);
        }
        catch (Exception failure)
        {
            report(value.Problem($"{target.GetType().Name} refuses this '{name}': {failure.Message}"));
        }
    }

    /// <summary>
    /// Reads one value as the given type; the order of the steps matters. True with a null result
    /// is a proper answer, as for null in an int? field or an empty path. Only false means that
    /// there is nothing to set.
    /// </summary>
    public bool TryRead(Type type, ContentValue value, AuthoredField? field, in ReadScope scope, out object? result)
    {
        // Names go before the shared result and are not kept there, since the same text may stand
        // for something else in another scope.
        if (scope.Names != null && value.Kind == ContentKind.Text && scope.Names(type, value.Text, out result))
        {
            return true;
        }

        // A value keeps one result, together with the type it was read as. Read again as int it
        // comes back at once; read as int? it is converted anew and the new result takes the place
        // of the old.
        if (value.Shared is { } shared && shared.Type == type)
        {
            result = shared.Value;
            return true;
        }

        Type inner = Nullable.GetUnderlyingType(type) ?? type;
        if (value.Kind == ContentKind.Nothing)
        {
            result = null;
            // Null suits reference types and nullable ones, where inner differs from type: int?
            // takes it, int is refused.
            return !type.IsValueType || inner != type || Complain(value, $"a {NameOf(type)} can't be null", out result);
        }

        if (!TryReadPlain(inner, value, field, out result, out bool isPlain))
        {
            return false;
        }

        // Plain results are handed to all who read this value, as one instance. Shapes are not
        // kept but built on each read, so a list changed in one object leaves the next object's
        // list alone.
        if (isPlain)
        {
            value.Shared = new ContentValue.SharedResult(type, result);
            return true;
        }

        return TryReadShape(inner, value, field, scope, out result);
    }

    /// <summary>Values that nobody can change, so that all readers share them.</summary>
    private bool TryReadPlain(Type type, ContentValue value, AuthoredField? field, out object? result, out bool isPlain)
    {
        // There are three answers: true with isPlain is a finished value, false is a refusal, and
        // true without isPlain passes the value on to TryReadShape.
        isPlain = true;
        result = null;
        if (type == typeof(string))
        {
            result = value.Text;
            return value.Kind == ContentKind.Text || Complain(value, "a text is needed", out result);
        }

        if (type == typeof(bool))
        {
            result = value.IsTrue;
            return value.Kind == ContentKind.Switch || Complain(value, "true or false is needed", out result);
        }

        if (type.IsEnum)
        {
            return TryReadEnum(type, value, out result);
        }

        if (type.IsPrimitive)
        {
            return TryReadNumber(type, value, field, out result);
        }

        if (type == typeof(Vector2))
        {
            return TryNumbers(value, 2, 2, out float[] n) && Give(new Vector2(n[0], n[1]), out result);
        }

        if (type == typeof(Vector3))
        {
            return TryNumbers(value, 3, 3, out float[] n) && Give(new Vector3(n[0], n[1], n[2]), out result);
        }

        if (type == typeof(Vector4))
        {
            return TryNumbers(value, 4, 4, out float[] n) && Give(new Vector4(n[0], n[1], n[2], n[3]), out result);
        }

        if (type == typeof(Quaternion))
        {
            // The first two numbers change places on the way: [10, 90, 0] becomes Turn(90, 10, 0).
            return TryNumbers(value, 3, 3, out float[] n) && Give(Maths.Turn(n[1], n[0], n[2]), out result);
        }

        if (type == typeof(Color))
        {
            if (value.Kind == ContentKind.Text)
            {
                return Color.TryParse(value.Text, out Color color) ? Give(color, out result) : Complain(value, $"'{value.Text}' is no colour", out result);
            }

            return TryNumbers(value, 3, 4, out float[] n) && Give(new Color(n[0], n[1], n[2], n.Length > 3 ? n[3] : 1f), out result);
        }

        if (type == typeof(Box))
        {
            return TryReadBox(value, out result);
        }

        if (type == typeof(Curve))
        {
            return TryReadCurve(value, out result);
        }

        if (typeof(IAssetKey).IsAssignableFrom(type))
        {
            // The first generic argument says which assets the key is for, so a key type needs
            // one. The asset must exist but isn't loaded here, and an empty text makes a key
            // without that check.
            Type asset = type.GetGenericArguments()[0];
            return value.Kind != ContentKind.Text ? Complain(value, $"the key of a {asset.Name} is needed", out result)
                : value.Text.Length == 0 || assets.Has(asset, value.Text) ? Give(Activator.CreateInstance(type, value.Text), out result)
                : Complain(value, assets.WhyMissing(asset, value.Text), out result);
        }

        if (assets.IsAssetType(type) && value.Kind == ContentKind.Text)
        {
            if (value.Text.Length > 0 && !assets.Has(type, value.Text))
            {
                Complain(value, assets.WhyMissing(type, value.Text), out result);
                result = assets.StandInFor(type, value.Text);
                return result != null;
            }

            result = value.Text.Length == 0 ? null : assets.Load(type, value.Text);
            return value.Text.Length == 0 || result != null;
        }

        // An asset written in place as a record gets here too, and TryReadRecord takes care of it.
        isPlain = false;
        return true;
    }

    private bool TryReadShape(Type type, ContentValue value, AuthoredField? field, in ReadScope scope, out object? result)
    {
        if (type == typeof(CallList))
        {
            return TryReadCalls(value, scope, out result);
        }

        // TryReadList fills by adding, which an array can't do, so a list is read first and then
        // copied. ToArray is found by name because the element type is known only at run time.
        if (type.IsArray)
        {
            return TryReadList(typeof(List<>).MakeGenericType(type.GetElementType()!), type.GetElementType()!, value, field, scope, out result)
                && Give(result!.GetType().GetMethod("ToArray")!.Invoke(result, null), out result);
        }

        if (type.IsGenericType && s_listTypes.Contains(type.GetGenericTypeDefinition()))
        {
            Type element = type.GetGenericArguments()[0];
            return TryReadList(typeof(List<>).MakeGenericType(element), element, value, field, scope, out result);
        }

        // The set is made from a finished list, and equal entries fall together: [2, 2, 3] leaves
        // 2 and 3.
        if (type.IsGenericType && type.GetGenericTypeDefinition() == typeof(HashSet<>))
        {
            return TryReadList(typeof(List<>).MakeGenericType(type.GetGenericArguments()), type.GetGenericArguments()[0], value, field, scope, out result)
                && Give(Activator.CreateInstance(type, result), out result);
        }

        if (type.IsGenericType && s_mapTypes.Contains(type.GetGenericTypeDefinition()))
        {
            return TryReadMap(type.GetGenericArguments(), value, field, scope, out result);
        }

        if (value.Kind == ContentKind.Text && CanBeInScene(type))
        {
            return TryFind(type, value, scope, out result);
        }

        if (value.Kind != ContentKind.Record)
        {
            return Complain(value, $"a {NameOf(type)} is needed", out result);
        }

        return TryReadRecord(type, value, scope, out result);
    }

    private bool TryReadRecord(Type type, ContentValue value, in ReadScope scope, out object? result)
    {
        result = null;
        // The class that "is" names takes the place of the declared type, and the checks below
        // judge that class. So a field of an interface type can be filled by a record whose "is"
        // names an ordinary class.
        if (value["is"] is { } named)
        {
            if (assets.Classes.Find(named.Text, type, out string? problem) is not { } found)
            {
                return Complain(named, problem!, out result);
            }

            type = found;
        }

        if (type.IsAbstract || CanBeInScene(type))
        {
            return Complain(value, type.IsAbstract ? $"say with \"is\" which {type.Name} this is" : $"a {type.Name} is given by its path", out result);
        }

        if (typeof(Asset).IsAssignableFrom(type))
        {
            result = assets.ReadWithin(type, value);
            return true;
        }

        // Structs and classes with a parameterless constructor are made first and filled after.
        // Others, such as positional records, go through the public constructor with the most
        // parameters.
        ConstructorInfo? shape = type.IsValueType || type.GetConstructor(Type.EmptyTypes) != null ? null : type.GetConstructors().MaxBy(c => c.GetParameters().Length);
        if (shape == null)
        {
            result = Activator.CreateInstance(type)!;
            Fill(result, value, scope);
            return true;
        }

        var taken = new List<string>();
        object?[] arguments = new object?[shape.GetParameters().Length];
        foreach (ParameterInfo parameter in shape.GetParameters())
        {
            // Content writes names with a small first letter: a parameter MaxHealth is looked up
            // as "maxHealth".
            string name = char.ToLowerInvariant(parameter.Name![0]) + parameter.Name[1..];
            taken.Add(name);
            if (value[name] is not { } given)
            {
                // What the record leaves out gets the parameter's default, else zero or null. A
                // value that is given but can't be read fails the whole record, unlike in Fill,
                // because there is no object yet that could keep an earlier value.
                arguments[parameter.Position] = parameter.HasDefaultValue ? parameter.DefaultValue
                    : parameter.ParameterType.IsValueType ? Activator.CreateInstance(parameter.ParameterType) : null;
            }
            else if (!TryRead(parameter.ParameterType, given, null, scope, out arguments[parameter.Position]))
            {
                return false;
            }
        }

        result = shape.Invoke(arguments);
        // Names the constructor took are left out here. Otherwise they would be read and set a
        // second time, and those without a field of the same name would be reported as unknown.
        Fill(result, value, scope, [.. taken]);
        return true;
    }

    /// <summary>
    /// The field goes along to each entry, so that a layer mark on a list field counts for the
    /// entries in it.
    /// </summary>
    private bool TryReadList(Type listType, Type element, ContentValue value, AuthoredField? field, in ReadScope scope, out object? result)
    {
        if (value.Kind == ContentKind.Text && value.Text.EndsWith(WholeFolder, StringComparison.Ordinal) && typeof(Asset).IsAssignableFrom(element))
        {
            return TryReadFolder(listType, element, value, out result);
        }

        if (value.Kind != ContentKind.List)
        {
            return Complain(value, $"a list of {NameOf(element)} is needed", out result);
        }

        var list = (IList)Activator.CreateInstance(listType, value.Items.Count)!;
        foreach (ContentValue item in value.Items)
        {
            // An entry that can't be read stays empty, so that the places of the others remain.
            list.Add(TryRead(element, item, field, scope, out object? read) ? read : element.IsValueType ? Activator.CreateInstance(element) : null);
        }

        result = list;
        return true;
    }

    /// <summary>Instead of naming each asset a list may take all of a folder: "quests/story/*".</summary>
    private bool TryReadFolder(Type listType, Type element, ContentValue value, out object? result)
    {
        var list = (IList)Activator.CreateInstance(listType)!;
        foreach (string key in assets.KeysIn(element, value.Text[..^1]))
        {
            list.Add(assets.Load(element, key));
        }

        return list.Count > 0 ? Give(list, out result) : Complain(value, $"there is no {element.Name} in '{value.Text[..^WholeFolder.Length]}'", out result);
    }

    private bool TryReadMap(Type[] types, ContentValue value, AuthoredField? field, in ReadScope scope, out object? result)
    {
        if (value.Kind != ContentKind.Record)
        {
            return Complain(value, "a record with a name for each entry is needed", out result);
        }

        var map = (IDictionary)Activator.CreateInstance(typeof(Dictionary<,>).MakeGenericType(types))!;
        for (int i = 0; i < value.Names.Count; i++)
        {
            string name = value.Names[i];
            // Names in a record are text, so one that looks like a number is offered as a number
            // unless the keys are strings: "10" becomes 10 for an int key and stays "10" for a
            // string. The key takes the file and line of its entry, so that a complaint about it
            // leads there.
            bool isNumber = double.TryParse(name, NumberStyles.Float, CultureInfo.InvariantCulture, out double number);
            var key = new ContentValue(isNumber && types[0] != typeof(string) ? ContentKind.Number : ContentKind.Text, value.File, value.Items[i].Line)
            {
                Text = name,
                Number = number,
            };
            // An entry whose key or value can't be read is left out, as a map has no places to
            // keep, and a null key would make the dictionary throw. Keys that read alike, such as
            // "1" and "1.0" for an int, share one entry, and the later value stays.
            if (TryRead(types[0], key, null, scope, out object? readKey) && readKey != null && TryRead(types[1], value.Items[i], field, scope, out object? read))
            {
                map[readKey] = read;
            }
        }

        result = map;
        return true;
    }

    private bool TryReadEnum(Type type, ContentValue value, out object? result)
    {
        if (value.Kind == ContentKind.List && type.IsDefined(typeof(FlagsAttribute)))
        {
            // Each name adds its bits: flags worth 1 and 4 give 5, and an empty list gives 0. One
            // wrong name fails the whole list.
            long bits = 0;
            foreach (ContentValue item in value.Items)
            {
                if (!TryReadEnum(type, item, out object? one))
                {
                    result = null;
                    return false;
                }

                bits |= Convert.ToInt64(one, CultureInfo.InvariantCulture);
            }

            return Give(Enum.ToObject(type, bits), out result);
        }

        // Enum.Parse alone would also take digits such as "3" and several names with commas, so
        // IsDefined goes first and lets only exact names through, capitals included.
        if (value.Kind == ContentKind.Text && Enum.IsDefined(type, value.Text))
        {
            return Give(Enum.Parse(type, value.Text), out result);
        }

        return Complain(value, value.Kind == ContentKind.Text
            ? $"there is no {type.Name} '{value.Text}'" + Suggestion.For(value.Text, Enum.GetNames(type))
            : $"the name of a {type.Name} is needed", out result);
    }

    private bool TryReadNumber(Type type, ContentValue value, AuthoredField? field, out object? result)
    {
        if (field is { IsLayer: true } && value.Kind == ContentKind.Text)
        {
            // TryLayer has already complained, so this only clears the result and turns Give's
            // true into false.
            return TryLayer(value, out int layer) ? Give(layer, out result) : Give(null, out result) && false;
        }

        if (field is { IsLayerMask: true } && value.Kind == ContentKind.List)
        {
            // Each layer sets the bit of its number: layers 0 and 3 give 1 | 8 = 9. One unknown
            // name fails the whole mask. A mask written as a number doesn't come here but is read
            // below like any other.
            int mask = 0;
            foreach (ContentValue item in value.Items)
            {
                if (!TryLayer(item, out int layer))
                {
                    result = null;
                    return false;
                }

                mask |= 1 << layer;
            }

            return Give(mask, out result);
        }

        if (value.Kind != ContentKind.Number)
        {
            return Complain(value, "a number is needed", out result);
        }

        try
        {
            // ChangeType would round 2.5 to 2 without a word, so fractions are refused first for
            // whole types. 300 for a byte passes this check and ends in the overflow caught below.
            bool isWhole = type != typeof(float) && type != typeof(double);
            return isWhole && value.Number != Math.Truncate(value.Number)
                ? Complain(value, $"{value.Text} is no whole number", out result)
                : Give(Convert.ChangeType(value.Number, type, CultureInfo.InvariantCulture), out result);
        }
        catch (Exception failure) when (failure is OverflowException or InvalidCastException)
        {
            return Complain(value, $"{value.Text} does not fit into a {NameOf(type)}", out result);
        }
    }

    public bool TryLayer(ContentValue value, out int layer)
    {
        if (assets.Classes.Layers.TryGetValue(value.Text, out layer))
        {
            return true;
        }

        return Complain(value, $"there is no layer '{value.Text}'" + Suggestion.For(value.Text, assets.Classes.Layers.Keys), out _);
    }

    /// <summary>Reads a list of so many numbers.</summary>
    public bool TryNumbers(ContentValue value, int least, int most, out float[] numbers)
    {
        // Set before the check, so that a refusal hands out an empty array. After true, a caller
        // may index up to least without looking, but must ask for the length beyond that.
        numbers = [];
        if (value.Kind != ContentKind.List || value.Items.Count < least || value.Items.Count > most || value.Items.Any(item => item.Kind != ContentKind.Number))
        {
            return Complain(value, $"a list of {(least == most ? least : $"{least} or {most}")} numbers is needed", out _);
        }

        numbers = [.. value.Items.Select(item => (float)item.Number)];
        return true;
    }

    private bool TryReadBox(ContentValue value, out object? result)
    {
        result = null;
        if (value["center"] is { } center && value["size"] is { } size)
        {
            // Both must be lists of three numbers. The first wrong one ends the chain, so only
            // that one is reported.
            return TryNumbers(center, 3, 3, out float[] c) && TryNumbers(size, 3, 3, out float[] s)
                && Give(Box.Around(new Vector3(c[0], c[1], c[2]), new Vector3(s[0], s[1], s[2])), out result);
        }

        return Complain(value, "a box has a \"center\" and a \"size\"", out result);
    }

    private bool TryReadCurve(ContentValue value, out object? result)
    {
        result = null;
        if (value.Kind != ContentKind.List || value.Items.Count == 0)
        {
            return Complain(value, "a curve is a list of points", out result);
        }

        var points = new List<float[]>();
        foreach (ContentValue item in value.Items)
        {
            if (!TryNumbers(item, 2, 4, out float[] point))
            {
                return false;
            }

            // Each point must lie further along than the one before: 0, 0.5, 1 passes, while a
            // second 0.5 is refused. One bad point fails the whole curve.
            if (points.Count > 0 && point[0] <= points[^1][0])
            {
                return Complain(item, "the points of a curve stand in order", out result);
            }

            points.Add(point);
        }

        // Points without slopes of their own take the even ones.
        Curve even = Curve.Through([.. points.Select(p => (p[0], p[1]))]);
        // Through was given all points in their order, so even.Points[i] belongs to the point at
        // i. In [[0, 0], [1, 5, 0, 0]] the second point keeps its own last two numbers, and the
        // first is taken from even.
        return Give(new Curve([.. points.Select((p, i) => p.Length == 4 ? new Curve.Point(p[0], p[1], p[2], p[3]) : even.Points[i])]), out result);
    }

    private bool TryReadCalls(ContentValue value, in ReadScope scope, out object? result)
    {
        if (value.Kind != ContentKind.List)
        {
            return Complain(value, "a list of calls is needed", out result);
        }

        var calls = new CallList();
        foreach (ContentValue item in value.Items)
        {
            // A call that can't be read is left out and the others keep their order; the list as a
            // whole still counts as read.
            if (TryReadCall(item, scope, out AuthoredCall? call))
            {
                calls.Authored.Add(call!);
            }
        }

        result = calls;
        return true;
    }

    /// <summary>A call names "Class.Operation", and may say on which object and with what.</summary>
    public bool TryReadCall(ContentValue value, in ReadScope scope, out AuthoredCall? call)
    {
        call = null;
        // A text alone is a call without values; a record may add "on" and "with". There must be
        // exactly one dot: "Door.Open" gives two parts, "Open" is refused.
        string[] parts = (value.Kind == ContentKind.Text ? value.Text : value.TextOf("call") ?? "").Split('.');
        if (parts.Length != 2)
        {
            return Complain(value, "a call needs \"call\": \"Class.Operation\"", out _);
        }

        if (assets.Classes.Find(parts[0], typeof(object), out string? problem) is not { } type)
        {
            return Complain(value, problem!, out _);
        }

        ContentValue? with = value.Kind == ContentKind.Record ? value["with"] : null;
        // A single value may stand without a list, so "with": 5 is one argument. A list is taken
        // as the list of arguments, so a vector needs another around it: [[1, 2, 3]] is one value,
        // [1, 2, 3] are three.
        IReadOnlyList<ContentValue> given = with == null ? [] : with.Kind == ContentKind.List ? with.Items : [with];
        MethodInfo[] callable = [.. type.GetMethods().Where(m => m.IsDefined(typeof(CallableAttribute)))];
        // The name and the number of values decide, not their types. The values are read
        // afterwards as what the chosen method's parameters ask for.
        MethodInfo? method = callable.FirstOrDefault(m => m.Name == parts[1] && m.GetParameters().Length == given.Count);
        if (method == null)
        {
            return Complain(value, $"{parts[0]} has no callable operation '{parts[1]}' that takes {given.Count} values" + Suggestion.For(parts[1], callable.Select(m => m.Name)), out _);
        }

        // Arguments are read before the target. While fetching ahead TryFind gives up on "on", but
        // assets named in "with" have been asked for by then.
        object?[] arguments = new object?[given.Count];
        for (int i = 0; i < given.Count; i++)
        {
            if (!TryRead(method.GetParameters()[i].ParameterType, given[i], null, scope, out arguments[i]))
            {
                return false;
            }
        }

        object? target = null;
        if (value.Kind == ContentKind.Record && value["on"] is { } on)
        {
            if (!TryFind(type, on, scope, out target))
            {
                return false;
            }
        }
        else if (scope.Own != null)
        {
            // Without "on" the call goes to the first fitting component of the object itself. If
            // there is none, target stays null and the call is still handed out.
            target = scope.Own.Components.FirstOrDefault(type.IsInstanceOfType);
        }

        call = new AuthoredCall(type, target, method, arguments);
        return true;
    }

    private bool TryFind(Type type, ContentValue value, in ReadScope scope, out object? result)
    {
        result = null;
        // Nothing is reported here: the objects don't stand yet, so a path that can't be followed
        // now may still be right.
        if (scope.IsAhead)
        {
            return false;
        }

        // An empty path refers to nobody, which is a success with null.
        if (value.Text.Length == 0)
        {
            return true;
        }

        if (scope.Own == null)
        {
            return Complain(value, "only objects of a scene can refer to others by path", out result);
        }

        if (!TryFollow(value, scope, out SceneObject? found))
        {
            return false;
        }

        // The transform is taken from the object and not searched for among its components. For
        // other types, interfaces included, the first component that fits is the answer.
        result = type == typeof(SceneObject) ? found
            : typeof(Transform).IsAssignableFrom(type) ? (type.IsInstanceOfType(found!.Transform) ? found.Transform : null)
            : found!.Components.FirstOrDefault(type.IsInstanceOfType);
        return result != null || Complain(value, $"'{value.Text}' has no {type.Name}", out result);
    }

    /// <summary>Walks along a path of names to the object it means.</summary>
    public bool TryFollow(ContentValue value, in ReadScope scope, out SceneObject? found) => TryFollow(value.Text, value, scope, out found);

    /// <summary>
    /// The path is what gets walked; value only gives complaints their place. After false, found
    /// may still hold an object from halfway, so it counts only with true.
    /// </summary>
    public bool TryFollow(string path, ContentValue value, in ReadScope scope, out SceneObject? found)
    {
        string[] names = path.Split('/');
        // "../Door" starts at Own, goes up to its parent and down to Door. "Lid/Hinge" starts at
        // Top, or among the scene's roots if there is no Top. A leading "." is used up by choosing
        // the start and is skipped, while ".." is still a step to take. "/" is Top itself, without
        // any step.
        found = names[0] is "." or ".." ? scope.Own : scope.Top;
        int start = names[0] is "." || path == "/" ? 1 : 0;
        for (int i = path == "/" ? names.Length : start; i < names.Length; i++)
        {
            if (names[i] == "..")
            {
                // The walk has to end when there is no parent: with found null, the next name
                // would be looked for among the scene's roots.
                found = found?.Transform.Parent?.Object;
                if (found == null)
                {
                    return Complain(value, $"'{path}' leads above the top", out _);
                }

                continue;
            }

            IReadOnlyList<Transform> candidates = found?.Transform.Children ?? scope.Scene?.RootTransforms ?? [];
            SceneObject? next = null;
            // The search goes on after a match, so that a doubled name is refused and the order of
            // the children never decides which one is meant.
            foreach (Transform candidate in candidates)
            {
                if (candidate.Object.Name != names[i])
                {
                    continue;
                }

                if (next != null)
                {
                    return Complain(value, $"'{path}' is ambiguous: there is more than one '{names[i]}'", out _);
                }

                next = candidate.Object;
            }

            if (next == null)
            {
                return Complain(value, $"there is no object '{path}'" + Suggestion.For(names[i], candidates.Select(c => c.Object.Name)), out _);
            }

            found = next;
        }

        // Nothing is found without a complaint so far when the start was missing and no step was
        // taken, as for "/" in a scope without Top.
        return found != null || Complain(value, $"there is no object '{path}'", out _);
    }

    /// <summary>
    /// Interfaces count because a component may implement one, so a text in such a field is a path.
    /// </summary>
    private static bool CanBeInScene(Type type) =>
        type == typeof(SceneObject) || typeof(Transform).IsAssignableFrom(type) || typeof(Component).IsAssignableFrom(type) || type.IsInterface;

    private static string NameOf(Type type) =>
        type == typeof(int) ? "whole number" : type == typeof(float) ? "number" : type == typeof(string) ? "text" : type == typeof(bool) ? "switch" : type.Name;

    /// <summary>
    /// Returns true so that setting the result can end an &amp;&amp; chain or fill a branch of a
    /// condition.
    /// </summary>
    private static bool Give(object? value, out object? result)
    {
        result = value;
        return true;
    }

    /// <summary>
    /// Reports, clears the result and returns false, so that a reader can refuse a value in one
    /// expression. Whoever gets that false only passes it on, or the same mistake would be reported
    /// twice.
    /// </summary>
    private bool Complain(ContentValue value, string text, out object? result)
    {
        report(value.Problem(text));
        result = null;
        return false;
    }
}
