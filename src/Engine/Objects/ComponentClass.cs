/*
 * Finds out by reflection, at construction, which step callbacks a component type overrides and in
 * what order it steps, and keeps both in arrays indexed by phase: 0 fixed, 1 frame, 2 late.
 */
using System.Reflection;

namespace Corvane.Engine;

/// <summary>What the engine needs to know of a component's class, found out once.</summary>
internal sealed class ComponentClass
{
    private static readonly string[] s_phaseMethods = [nameof(Component.OnFixedStep), nameof(Component.OnFrame), nameof(Component.OnLateFrame)];

    public ComponentClass(Type type)
    {
        Type = type;
        // An attribute inherited from a base class counts too; with none, all three orders are 0.
        StepOrderAttribute order = type.GetCustomAttribute<StepOrderAttribute>(true) ?? new StepOrderAttribute();
        Orders = [order.Fixed, order.Frame, order.Late];
        for (int phase = 0; phase < s_phaseMethods.Length; phase++)
        {
            Steps[phase] = Overrides(s_phaseMethods[phase]);
        }

        HasStart = Overrides(nameof(Component.OnStart));
    }

    public Type Type { get; }

    public int[] Orders { get; }

    public bool[] Steps { get; } = new bool[3];

    public bool HasStart { get; }

    /// <summary>The searches whose answers include this class.</summary>
    public List<ComponentIndex> Indexes { get; } = [];

    /// <summary>
    /// The lookup finds the most derived declaration, so an override in a class between counts as
    /// well.
    /// </summary>
    private bool Overrides(string method) =>
        Type.GetMethod(method, BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic, [])!.DeclaringType != typeof(Component);
}
