using Corvane.Engine.Content;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Talk.Tasks;

/// <summary>Calls operations that are marked as open to content, of whoever lives then.</summary>
public sealed class CallAction : ActionTask
{
    public CallList calls = new();

    public override string Summary => string.Join(", ", calls.Authored.Select(call => $"{call.Type.Name}.{call.Method.Name}"));

    protected override void Execute()
    {
        calls.Invoke(Host.World);
        EndAction();
    }
}
