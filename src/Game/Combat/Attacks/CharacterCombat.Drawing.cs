using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Blueprints;

namespace Corvane.Game.Combat.Attacks;

public abstract partial class CharacterCombat
{
    private static readonly Color s_reach = Color.Parse("FF9040");
    private static readonly Color s_felt = Color.Parse("FF2020");
    private static readonly Color s_window = Color.Parse("40E060");
    private static readonly Color s_clip = Color.Parse("8090A0");

    protected override void OnEnable() => Host.Blueprint.Drawing += Draw;

    /// <summary>
    /// For makers: what strikes and how far, where blows were felt for, the distance to the target with a cross where the blow
    /// wants to touch, and over the head the clip from left to right with its window for presses, its blow and its cancel point.
    /// </summary>
    private void Draw(Blueprint blueprint)
    {
        FeltFor.RemoveAll(felt => felt.Until < Time.RealNow);
        foreach ((Vector3 center, float radius, _) in FeltFor)
        {
            blueprint.Ball(center, radius, s_felt);
        }

        if (_currentAttack is not { } attack || _hitState is not { Length: > 0f } clip)
        {
            return;
        }

        foreach (Hitbox hitbox in AllHitboxes)
        {
            if (Array.IndexOf(attack.ActiveHitboxes, hitbox.Identity) >= 0)
            {
                blueprint.Ball(hitbox.Transform.Position, 0.08f, s_reach);
            }
        }

        if (_currentTarget.IsHere())
        {
            Vector3 from = Transform.Position + Vector3.UnitY * 0.1f, to = GetTargetPosition(_currentTarget) + Vector3.UnitY * 0.1f;
            blueprint.Line(from, to, s_reach);
            blueprint.Ball(to + Maths.Normalize(from - to) * attack.ContactDistance, 0.05f, s_felt);
        }

        Vector3 start = Transform.Position + Vector3.UnitY * 2f, along = Vector3.Cross(Vector3.UnitY, Host.Cameras.Main?.Transform.Forward ?? Vector3.UnitZ);
        Vector3 At(float seconds) => start + along * (seconds / clip.Length - 0.5f);
        void Tick(float seconds, Color color) => blueprint.Line(At(seconds) - Vector3.UnitY * 0.06f, At(seconds) + Vector3.UnitY * 0.06f, color);
        blueprint.Line(At(0f), At(clip.Length), s_clip);
        blueprint.Line(At(attack.InputWindow.X * attack.Speed) + Vector3.UnitY * 0.02f, At(MathF.Min(clip.Length, attack.InputWindow.Y * attack.Speed)) + Vector3.UnitY * 0.02f, s_window);
        Tick(attack.hitEventTime, s_felt);
        Tick(clip.Clip?.TimeOf("cancel") ?? clip.Length, s_window);
        Tick(MathF.Min(clip.Time, clip.Length), Color.White);
    }
}
